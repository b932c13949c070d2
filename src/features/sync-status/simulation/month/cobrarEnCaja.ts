/*
 * Pays for the sale open at the till and writes it in libreta as a settled Nota under the id of
 * the sale. Charging, the payment window and the series dialog overlap, so their order matters.
 */
import { obtenerSeries } from '#business/goods/ListaSeries'
import type { Movida } from './Libreta'
import type { Puesto } from './Puesto'
import { pagarEnVentana } from './pagarEnVentana'
import { type Cliente, PAGA } from './surtido'

/**
 * The till must already hold the matching lines: these values set the amount to pay and what
 * libreta records, but add nothing to the sale.
 */
interface PorCobrar {
  readonly movidas: readonly Movida[]
  readonly quien: Cliente
  /** What was paid of it before. */
  readonly anticipo?: number
  /**
   * A note that has this is passed over by cambiar.
   */
  readonly apartado?: string
  /** Old parts for which he leaves money. */
  readonly cascos?: number
}

/** Charges what is open at the till, which takes goods off their shelf by itself: these. */
export async function cobrarEnCaja(
  p: Puesto,
  { movidas, quien, anticipo = 0, apartado, cascos = 0 }: PorCobrar,
) {
  const { caja, responder } = p.equipo
  const total = p.libreta.importe(movidas) + cascos * PAGA
  // Only the rest is paid: 300 with a deposit of 60 asks for 240, while the note keeps 300.
  const pago = p.pago(total - anticipo)
  // Not awaited yet, because it finishes only after the payment window is answered.
  const cobrando = caja.cobrarVenta()
  await pagarEnVentana(p, pago.como)
  const venta = (await cobrando)!
  const series = movidas.flatMap(movida => movida.series)
  if (series.length) {
    await responder(['dialogo', series.join('\n')])
    const { idUuid } = p.articulo('TALADRO')
    const salio = (serie: string) => obtenerSeries().buscarSerie({ idUuid }, serie)?.idVenta === venta.idUuid
    // Waits until each series points to this sale, so later acts don't find them still unsold.
    while (!series.every(salio)) await new Promise(seguir => setTimeout(seguir, 1))
  }
  const efectivo = [{ caja: p.caja, monto: pago.efectivo }]
  p.libreta.notas.set(venta.idUuid, {
    movidas,
    quien,
    total,
    efectivo,
    apartado,
    caja: p.caja,
    aCredito: false,
    debe: 0,
    deSaldo: 0,
    cascos,
    traidos: 0,
  })
  p.libreta.tocar(venta.idUuid, p.caja)
  p.vender(movidas)
  p.depositarCascos(cascos)
  for (const { monto } of efectivo) p.efectivo(monto)
  return venta
}
