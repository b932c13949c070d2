import { clienteApiCorto } from '#data/cloud/ClienteApi'
import { leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { buscar } from '#registry'

const CATEGORIAS = ['Diablero', 'Hielo', 'Bolsas', 'Transporte', 'Renta', 'Luz', 'Nómina', 'Otros']

/** What an expense may be for: the usual ones first, then the shop's own. */
export const categoriasGasto = (otras: readonly string[] = []): readonly string[] => [
  ...new Set([...CATEGORIAS, ...otras].map(texto => texto.trim()).filter(t => t !== '' && t.length <= 40)),
]

/** Those of the shop's account too; nothing where it doesn't answer. */
export async function traerCategoriasGasto(): Promise<readonly string[] | undefined> {
  if (!buscar('EstadoSesion').token) return categoriasGasto()
  const cuerpo = await clienteApiCorto()
    .get('/v1/consulta/categorias-gasto')
    .catch(() => undefined)
  if (cuerpo === undefined) return undefined
  const { items } = leerObjeto(cuerpo)
  return categoriasGasto(leerLista(items).map(leerTexto))
}
