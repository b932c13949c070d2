/** The movement of the drawer that takes another one back, by the record that it was for: there is no second. */

import { uuidDeNombre } from '#data/database/ids'

/** What was paid for a receipt of goods that is cancelled. */
export const idDeCompraDevuelta = (ingreso: string): string => uuidDeNombre(`compra:devuelta:${ingreso}`)

/** What a supplier gave for goods that stay here after all. */
export const idDeDevolucionCancelada = (devolucion: string): string =>
  uuidDeNombre(`devolucion:caja:cancelada:${devolucion}`)

/** A payment of the shop's debts. */
export const idDePagoAnulado = (pago: string): string => uuidDeNombre(`deuda:anulada:${pago}`)

/** The difference of an exchange, or what a customer got for goods. */
export const idDeCambioAnulado = (cambio: string): string => uuidDeNombre(`caja:anulado:${cambio}`)
