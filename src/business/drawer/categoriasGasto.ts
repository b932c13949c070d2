import { clienteApiCorto } from '#data/cloud/ClienteApi'
import { leerLista, leerObjeto, leerTexto } from '#data/database/valores'
import { buscar } from '#registry'
import { sinAcentos } from '#ui/text/sinAcentos'

/**
 * What cash costs the shop that moves under a name: `gasto` is an expense; `devuelto` goes back to a customer, or is held
 * for him; `compromiso` settles what was bought or borrowed, which cost something on another day; `ahorro` is still the
 * shop's.
 */
type ClaseDinero = 'gasto' | 'devuelto' | 'compromiso' | 'ahorro'

/** Each name under which an area moves cash. What people write themselves is an expense. */
const CLASES = {
  Diablero: 'gasto',
  Hielo: 'gasto',
  Bolsas: 'gasto',
  Transporte: 'gasto',
  Renta: 'gasto',
  Luz: 'gasto',
  Nómina: 'gasto',
  Otros: 'gasto',
  Devolución: 'devuelto',
  'Saldo a favor': 'devuelto',
  Envases: 'devuelto',
  Cascos: 'devuelto',
  Cambios: 'devuelto',
  /** Paid on what is sold later. */
  Anticipos: 'devuelto',
  'Pago de deuda': 'compromiso',
  // Goods cost something on the day they are sold, not when the supplier gets his money.
  'Compra de mercancía': 'compromiso',
  Consignación: 'compromiso',
  Ahorro: 'ahorro',
} as const satisfies Record<string, ClaseDinero>

export type CategoriaCaja = keyof typeof CLASES

/** The cloud may book what a producer is paid by itself, and write it in its own way. */
const esDeConsignacion = (categoria: string) => sinAcentos(categoria).trim() === 'consignacion'

/** What a producer got out of this drawer is noted here, too, and names its consignment: this one is the cloud's own, the same money. */
export const pagadoSegunNube = (categoria: string, registro: string): boolean =>
  esDeConsignacion(categoria) && !registro

export const claseDeDinero = (categoria: string): ClaseDinero => {
  if (esDeConsignacion(categoria)) return CLASES.Consignación
  return Object.hasOwn(CLASES, categoria) ? CLASES[categoria as CategoriaCaja] : 'gasto'
}
export const esGasto = (categoria: string): boolean => claseDeDinero(categoria) === 'gasto'

/** What an expense may be for: the usual ones first, then the shop's own. */
export const categoriasGasto = (otras: readonly string[] = []): readonly string[] => [
  ...new Set(
    [...Object.keys(CLASES), ...otras]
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
