import { leerCantidad, leerEnteroFlexible, leerFechaFlexible, leerObjeto } from '#data/database/valores'
import type { FilaSql } from '#platform/BaseSqlite'

/** Cash that was handed over, and what of it stays in the drawer as a reserve. */
export interface EntregaCaja {
  readonly montoEntregado: number
  readonly montoReserva: number
  readonly fecha?: Date
  /** Who handed it over. */
  readonly idUsuario?: number
}

/** From a row of `entrega_local`. An unreadable document reads as a delivery of nothing. */
export function entregaDesdeFila(fila: FilaSql): EntregaCaja {
  let documento: Record<string, unknown> = {}
  try {
    documento = leerObjeto(JSON.parse(String(fila.payloadJson)))
  } catch {
    // The row stays for whoever looks into it.
  }
  const cuerpo = 'body' in documento ? leerObjeto(documento.body) : documento
  // "fecha" names only the day; the row knows the hour, unless it was written on another day.
  const [creada, dia] = [fila.createdAt, cuerpo.fecha].map(leerFechaFlexible)
  return {
    montoEntregado: leerCantidad(cuerpo.montoEntregado),
    montoReserva: leerCantidad(cuerpo.montoReserva),
    fecha: creada && dia && creada.toDateString() !== dia.toDateString() ? dia : (creada ?? dia),
    idUsuario: leerEnteroFlexible(documento.idUsuario) || undefined,
  }
}
