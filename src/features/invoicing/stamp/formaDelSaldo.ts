import { pagadoConSaldo } from '#business/document/cobros'
import type { DetalleVenta } from '#business/document/DocumentoVenta'
import { formaSatDe } from '#business/sat/CatalogosSat'
import { redondear2 } from '#data/database/valores'
import { movimientosSaldoFavor } from '#features/accounts/saldoFavor'
import { buscar } from '#registry'

/**
 * The payment form of a sale that was paid for the larger part with money that its customer had left here: no invoice told of that
 * money then, so this one tells how it came in. The oldest is spent first. Nothing where something else decides, or nobody knows.
 */
export async function formaDelSaldo(venta: DetalleVenta): Promise<string | undefined> {
  const pagado = pagadoConSaldo(venta)
  const cliente = venta.idCliente ? buscar('ListaClientes').porNumero(venta.idCliente) : undefined
  if (!cliente || pagado < 0.01 || pagado < venta.total - pagado) return undefined
  const hay: { forma: string | undefined; monto: number }[] = []
  const deVenta = new Map<string | undefined, number>()
  for (const { tipo, saldoAnterior, saldoNuevo, metodoPago, nota } of (
    await movimientosSaldoFavor(cliente)
  ).toReversed()) {
    const cambio = redondear2(saldoNuevo - saldoAnterior)
    if (cambio > 0) hay.push({ forma: formaSatDe(metodoPago), monto: cambio })
    for (let falta = -cambio; falta > 0.005 && hay[0]; ) {
      const [primero] = hay
      const parte = Math.min(falta, primero.monto)
      if (tipo === 'APLICACION' && nota === venta.folio)
        deVenta.set(primero.forma, (deVenta.get(primero.forma) ?? 0) + parte)
      falta -= parte
      primero.monto -= parte
      if (primero.monto < 0.005) hay.shift()
    }
  }
  const [mayor] = [...deVenta].sort(([, uno], [, otro]) => otro - uno)
  return mayor?.[0]
}
