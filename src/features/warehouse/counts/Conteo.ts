import { leerFechaFlexible, leerTexto, numeroFlexible } from '#data/database/valores'
import type { Json } from '#data/records/Registros'

/** A count of the goods on the shelves, against what the system knows. */
export interface Conteo {
  readonly idUuid: string
  /** What people call it: the first one of this device is 1. */
  readonly idConteo: number
  readonly estado: 'ABIERTO' | 'CERRADO'
  readonly observaciones: string
  /** Empty: the whole warehouse. */
  readonly nombreDepartamento: string
  readonly creadoEn?: Date
  readonly cerradoEn?: Date
  readonly totalLineas: number
  readonly contados: number
  readonly conDiferencia: number
  /** Its sheet was printed: what is typed in later was counted when the count began, not now. */
  readonly conHoja: boolean
}

/** One product of a count. */
export interface LineaConteo {
  /** UUID of the product. */
  readonly idUuid: string
  readonly nombreArticulo: string
  readonly sku: string
  readonly codigoBarras: string
  readonly ubicacion: string
  readonly precioCompra: number
  readonly permiteDecimales: boolean
  readonly stockSistema: number
  /** Missing: not counted yet. */
  readonly stockContado?: number
}

export const alcanceConteo = ({ nombreDepartamento }: Conteo) => nombreDepartamento || 'Todo el almacén'

/** Above 0: there is more than the system knew. Nothing as long as nobody counted. */
export const diferenciaConteo = ({ stockContado, stockSistema }: LineaConteo): number | undefined =>
  stockContado === undefined ? undefined : Math.round((stockContado - stockSistema) * 1000) / 1000 + 0

export const leerConteo = (json: Json): Conteo => ({
  idUuid: leerTexto(json.id),
  idConteo: numeroFlexible(json.idConteo),
  estado: leerTexto(json.estado).toUpperCase() === 'CERRADO' ? 'CERRADO' : 'ABIERTO',
  observaciones: leerTexto(json.observaciones),
  nombreDepartamento: leerTexto(json.nombreDepartamento),
  creadoEn: leerFechaFlexible(json.creadoEn),
  cerradoEn: leerFechaFlexible(json.cerradoEn),
  totalLineas: numeroFlexible(json.totalLineas),
  contados: numeroFlexible(json.contados),
  conDiferencia: numeroFlexible(json.conDiferencia),
  conHoja: json.conHoja === true,
})

export const escribirConteo = ({ idUuid: _, creadoEn, cerradoEn, ...conteo }: Conteo): Json => ({
  ...conteo,
  creadoEn: creadoEn?.toISOString(),
  cerradoEn: cerradoEn?.toISOString(),
})
