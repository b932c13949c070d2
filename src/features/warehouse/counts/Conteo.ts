import { columna, type RegistroDe } from '#data/records/columna'
import { lugarDe } from '#data/settings/sucursalParaOperar'

export const COLUMNAS = {
  /** What people call it: the first one of this device is 1. */
  idConteo: columna.numero(),
  estado: columna.opcion(['ABIERTO', 'CERRADO']),
  observaciones: columna.texto(),
  /** Who began it. */
  usuario: columna.texto(),
  /** Where its goods lie: what is corrected is corrected there, wherever the till stands by then. */
  idSucursal: columna.referencia(),
  /** Empty: the whole warehouse. */
  nombreDepartamento: columna.texto(),
  /** Empty: every shelf of it. */
  anaquel: columna.texto(),
  creadoEn: columna.fecha(),
  cerradoEn: columna.fecha(),
  totalLineas: columna.numero(),
  contados: columna.numero(),
  conDiferencia: columna.numero(),
  /** Its sheet was printed: what is copied from it was counted when the count began, not now. */
  conHoja: columna.siNo(),
  /** What was scanned and isn't in it, so that nobody forgets those goods. */
  desconocidos: columna.lista({
    codigo: columna.texto(),
    /** Of the product, where the catalogue knows it. */
    nombre: columna.texto(),
    veces: columna.numero(),
  }),
}

/** A count of the goods on the shelves, against what the system knows. */
export type Conteo = RegistroDe<typeof COLUMNAS>

/** One product of a count, or one of its sizes. */
export interface LineaConteo {
  /** UUID of the product or, where each size is counted by itself, of that. */
  readonly idUuid: string
  /** UUID of the product whose size it is. */
  readonly articulo?: string
  /** Its sizes; these are its pieces that are of none. */
  readonly tallas?: readonly string[]
  readonly nombreArticulo: string
  readonly sku: string
  readonly codigoBarras: string
  readonly ubicacion: string
  readonly precioCompra: number
  readonly permiteDecimales: boolean
  /** What there was when the count began … */
  readonly stockInicial: number
  /** … and what there should have been when it was counted. */
  readonly stockSistema: number
  /** Missing: not counted yet. */
  readonly stockContado?: number
}

export const articuloContado = ({ articulo, idUuid }: Pick<LineaConteo, 'articulo' | 'idUuid'>) =>
  articulo ?? idUuid

/** "Abarrotes · Norte"; nobody asks for the branch where there is one. */
export const alcanceConteo = ({ nombreDepartamento, anaquel, idSucursal }: Conteo) =>
  [nombreDepartamento || (!anaquel && 'Todo el almacén'), anaquel, lugarDe(idSucursal)]
    .filter(Boolean)
    .join(' · ')

/** Above 0: there is more than the system knew. Nothing as long as nobody counted. */
export const diferenciaConteo = ({ stockContado, stockSistema }: LineaConteo): number | undefined =>
  stockContado === undefined ? undefined : Math.round((stockContado - stockSistema) * 1000) / 1000 + 0
