import { columna, type RegistroDe } from '#data/records/columna'

export const COLUMNAS = {
  idProveedor: columna.numeroPropio(),
  nombre: columna.texto(),
  /** Ten digits, or empty. */
  telefono: columna.texto(),
  contacto: columna.texto(),
  direccion: columna.texto(),
  rfc: columna.texto(),
  oculto: columna.oculto(),
  /** What we owe him, by receipts, payments and adjustments. */
  deuda: columna.saldo('proveedor'),
}

/** Whom the shop buys from. */
export type Proveedor = RegistroDe<typeof COLUMNAS>
