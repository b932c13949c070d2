import {
  leerCantidad,
  leerEnteroFlexible,
  leerFechaFlexible,
  leerJson,
  leerObjeto,
  leerTexto,
} from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'

type Json = Record<string, unknown>

/** Who handed cash over or paid out of it, as its document keeps him. */
export interface Autor {
  readonly idUsuario?: number
  readonly usuario?: string
}

/** Cash that was handed over, and what of it stays in the drawer as a reserve. */
export interface EntregaCaja extends Autor {
  readonly idUuid: string
  readonly montoEntregado: number
  readonly montoReserva: number
  readonly detalleReserva: string
  readonly observaciones: string
  readonly fecha?: Date
}

/** Cash that came into the drawer ("entrada") or left it ("salida") without a sale. */
export interface MovimientoCaja extends Autor {
  readonly idUuid: string
  readonly tipo: 'entrada' | 'salida'
  readonly monto: number
  readonly concepto: string
  readonly categoria: string
  readonly fecha?: Date
}

/** The document of a local row. An unreadable one reads as nothing: the row stays for whoever looks into it. */
export const leerPayload = (fila: FilaSql): Json => leerObjeto(leerJson(fila.payloadJson))

const autorDe = (documento: Json): Autor => ({
  idUsuario: leerEnteroFlexible(documento.idUsuario) || undefined,
  usuario: leerTexto(documento.usuario) || undefined,
})

/** From a row of `entrega_local`. */
export function entregaDesdeFila(fila: FilaSql): EntregaCaja {
  const documento = leerPayload(fila)
  const cuerpo = 'body' in documento ? leerObjeto(documento.body) : documento
  // "fecha" names only the day; the row knows the hour, unless it was written on another day.
  const [creada, dia] = [fila.createdAt, cuerpo.fecha].map(leerFechaFlexible)
  return {
    idUuid: leerTexto(fila.uuid),
    montoEntregado: leerCantidad(cuerpo.montoEntregado),
    montoReserva: leerCantidad(cuerpo.montoReserva),
    detalleReserva: leerTexto(cuerpo.detalleReserva),
    observaciones: leerTexto(cuerpo.observaciones),
    fecha: creada && dia && creada.toDateString() !== dia.toDateString() ? dia : (creada ?? dia),
    ...autorDe(documento),
  }
}

/** From a row of `caja_mov_local`. */
export function movimientoDesdeFila(fila: FilaSql): MovimientoCaja {
  const documento = leerPayload(fila)
  return {
    idUuid: leerTexto(fila.uuid),
    tipo: (leerTexto(documento.tipo) || fila.tipo) === 'entrada' ? 'entrada' : 'salida',
    monto: leerCantidad(documento.monto),
    concepto: leerTexto(documento.concepto ?? fila.descripcion),
    categoria: leerTexto(documento.categoria),
    fecha: leerFechaFlexible(fila.createdAt),
    ...autorDe(documento),
  }
}
