import { asignarNumero, nuevoUuid } from '#data/database/ids'
import { leerFechaFlexible, leerTexto } from '#data/database/valores'

/** Whom the shop buys from. A changed one is a new record. */
export interface Proveedor {
  readonly idUuid: string
  /** Its number for life. */
  readonly idProveedor: number
  readonly nombre: string
  /** Ten digits, or empty. */
  readonly telefono: string
  readonly contacto: string
  readonly direccion: string
  readonly rfc: string
  /** Out of the usual lists; nothing of it is lost. */
  readonly oculto: boolean
  /** What we owe him, by receipts, payments and adjustments. */
  readonly deuda: number
  readonly ultimaActualizacion?: Date
}

type Fila = Readonly<Record<string, unknown>>
const texto = (valor: unknown) => leerTexto(valor).trim()

export const proveedorDesdeFila = (fila: Fila): Omit<Proveedor, 'idUuid' | 'idProveedor' | 'deuda'> => ({
  nombre: texto(fila.nombre),
  telefono: texto(fila.telefono),
  contacto: texto(fila.contacto),
  direccion: texto(fila.direccion),
  rfc: texto(fila.rfc),
  oculto: fila.activo === false,
  ultimaActualizacion: leerFechaFlexible(fila.actualizado_en),
})

export const filaDeProveedor = ({ nombre, telefono, contacto, direccion, rfc, oculto }: Proveedor) => ({
  nombre: nombre.trim(),
  contacto: contacto.trim(),
  telefono: telefono.trim(),
  direccion: direccion.trim(),
  rfc: rfc.trim(),
  activo: !oculto,
})

/** Without blanks and hyphens, in capitals. */
export const normalizarRfc = (rfc: string): string => rfc.replace(/[\s-]/g, '').toUpperCase().slice(0, 13)

export const esRfcValido = (rfc: string): boolean => /^[A-ZÑ&]{3,4}\d{6}[A-Z0-9]{3}$/.test(rfc)

export function proveedorNuevo(datos: Partial<Proveedor>): Proveedor {
  const idUuid = nuevoUuid()
  const idProveedor = asignarNumero('proveedor', idUuid)
  return { ...proveedorDesdeFila({}), deuda: 0, ...datos, idUuid, idProveedor }
}
