import { efectoEnSaldo } from '#business/document/AbonoVenta'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { buscar } from '#registry'

/**
 * When the first of what is still owed on a note fell due, or will. Payments go to what is oldest: of one that was paid, only what was
 * charged on it afterwards is open, and the customer has as many days for that as he had for the note.
 */
export function debidaDesde(venta: ResumenVenta): Date | undefined {
  const { vence, fechaDocumento, saldoPendiente } = venta
  const cargos = buscar('ListaVentas')
    .abonosDe(venta)
    .filter(({ abono }) => efectoEnSaldo(abono) > 0)
    .sort((uno, otro) => Number(otro.abono.fechaAbono ?? 0) - Number(uno.abono.fechaAbono ?? 0))
  let queda = saldoPendiente
  let desde: Date | undefined
  for (const { abono } of cargos) {
    if (queda <= 0.009) break
    queda -= efectoEnSaldo(abono)
    desde = abono.fechaAbono
  }
  if (!desde || queda > 0.009) return vence ?? fechaDocumento
  const plazo = vence && fechaDocumento ? Math.max(0, vence.getTime() - fechaDocumento.getTime()) : 0
  return new Date(desde.getTime() + plazo)
}
