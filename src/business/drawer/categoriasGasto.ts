import { clienteApiCorto } from '#data/cloud/ClienteApi'
import { leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { buscar } from '#registry'

const CATEGORIAS = ['Diablero', 'Hielo', 'Bolsas', 'Transporte', 'Renta', 'Luz', 'Nómina', 'Otros']

/** What leaves the drawer under these names goes back to a customer, and is no expense. */
const DEVUELTO = ['Devolución', 'Saldo a favor', 'Envases', 'Cascos']
export const esDevolucion = (categoria: string): boolean => DEVUELTO.includes(categoria)

/** Money that pays what the shop owes: the goods or the loan cost something, not their payment. */
export const PAGO_DEUDA = 'Pago de deuda'
/** Goods cost something on the day they are sold, not when the supplier gets his money. */
export const COMPRA = 'Compra de mercancía'
/** Put aside, it is still the shop's. */
export const AHORRO = 'Ahorro'
export const esGasto = (categoria: string): boolean =>
  !esDevolucion(categoria) && ![PAGO_DEUDA, COMPRA, AHORRO].includes(categoria)

/** What an expense may be for: the usual ones first, then the shop's own. */
export const categoriasGasto = (otras: readonly string[] = []): readonly string[] => [
  ...new Set(
    [...CATEGORIAS, ...otras]
      .map(texto => texto.trim())
      .filter(texto => texto !== '' && texto.length <= 40 && esGasto(texto)),
  ),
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
