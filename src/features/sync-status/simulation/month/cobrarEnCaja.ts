import { EN_EFECTIVO } from '#business/document/FormaPagoElegida'
import { obtenerSeries } from '#business/goods/ListaSeries'
import type { Movida } from './Libreta'
import type { Puesto } from './Puesto'
import type { Cliente } from './surtido'

export const CON_TARJETA = { ...EN_EFECTIVO, formaPagoSat: '28', tipoCobro: 'TARJETA_DEBITO' }

interface PorCobrar {
  readonly movidas: readonly Movida[]
  readonly quien: Cliente
  /** What was paid of it before. */
  readonly anticipo?: number
  readonly apartado?: string
}

/** Charges what is open at the till, which takes goods off their shelf by itself: these. */
export async function cobrarEnCaja(p: Puesto, { movidas, quien, anticipo = 0, apartado }: PorCobrar) {
  const { caja, responder } = p.equipo
  const enEfectivo = !p.cada(3)
  const cobrando = caja.cobrarVenta()
  await responder(['forma-de-pago', enEfectivo ? EN_EFECTIVO : CON_TARJETA])
  const venta = (await cobrando)!
  const series = movidas.flatMap(movida => movida.series)
  if (series.length) {
    await responder(['dialogo', series.join('\n')])
    const { idUuid } = p.articulo('TALADRO')
    const salio = (serie: string) => obtenerSeries().buscarSerie({ idUuid }, serie)?.idVenta === venta.idUuid
    while (!series.every(salio)) await new Promise(seguir => setTimeout(seguir, 1))
  }
  const total = p.libreta.importe(movidas)
  const efectivo = enEfectivo ? [{ caja: p.caja, monto: total - anticipo }] : []
  p.libreta.notas.set(venta.idUuid, {
    ...{ movidas, quien, total, efectivo, apartado, caja: p.caja },
    ...{ aCredito: false, debe: 0 },
  })
  p.libreta.tocar(venta.idUuid, p.caja)
  p.vender(movidas)
  for (const { monto } of efectivo) p.efectivo(monto)
  return venta
}
