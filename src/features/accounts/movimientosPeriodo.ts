import type { Cliente } from '#business/customer/Cliente'
import { type AbonoCobrado, efectoEnSaldo, estaAnulado } from '#business/document/AbonoVenta'
import { estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { vendidoPorDia } from '#business/document/vendidoPorDia'
import { sumarDias } from '#data/database/tiempo'
import { leerFechaFlexible, redondear2 } from '#data/database/valores'
import { buscar } from '#registry'
import type { Periodo } from '#ui/dialogs/preguntas'
import { fechaIso } from '#ui/text/formato'
import { leerRenglones, type RenglonCinta } from './tape/RenglonCinta'
import { esTraspaso, idEnCinta } from './traspaso'

/** A sale as these days know it: what was added to it on others is theirs. */
interface CompraPeriodo {
  readonly venta: ResumenVenta
  readonly fecha: Date | undefined
  readonly total: number
}

/** What a customer bought and paid in some days, oldest first. */
export interface MovimientosPeriodo {
  readonly compras: readonly CompraPeriodo[]
  /** What he owes without a sale, as it was typed on his tape. */
  readonly cargos: readonly RenglonCinta[]
  /** What was paid on his notes. Annulled ones are listed, and count for nothing. */
  readonly abonos: readonly AbonoCobrado[]
  /** All lines of his tape: charges, and what was paid there. */
  readonly cinta: readonly RenglonCinta[]
}

/** Once it stands on the tape, a note's debt may have been put right there, or taken off unpaid: only that difference is told. */
function cambiadoEnCinta(traspaso: AbonoCobrado, cinta: readonly RenglonCinta[]): AbonoCobrado[] {
  const { idUuid, abono } = traspaso
  const queda = cinta.find(({ id }) => id === idEnCinta(idUuid))?.monto ?? 0
  const menos = estaAnulado(abono) ? 0 : redondear2(abono.montoDescuento - queda)
  const cambio = { montoDescuento: Math.max(0, menos), montoAbono: Math.max(0, -menos) }
  return menos ? [{ ...traspaso, abono: { ...abono, ...cambio } }] : []
}

const momento = (fecha: Date | undefined) => fecha?.getTime() ?? 0
const UN_DIA = 86_400_000

export async function leerMovimientosPeriodo(
  cliente: Cliente,
  periodo: Periodo,
): Promise<MovimientosPeriodo> {
  return movimientosPeriodo(cliente, periodo, await leerRenglones(cliente))
}

/** What the notes that were joined into one had sold is as old as that one: they are cancelled. */
function comprasDe(venta: ResumenVenta): CompraPeriodo[] {
  const { fechaDocumento, total, yaVendido = [] } = venta
  const dias = vendidoPorDia(venta)
  if (!yaVendido.length || !fechaDocumento) return [{ venta, fecha: fechaDocumento, total }]
  const suyo = fechaIso(fechaDocumento)
  const despues = [...dias].filter(([dia, monto]) => dia !== suyo && Math.abs(monto) > 0.009)
  const agregado = despues.reduce((suma, [, monto]) => suma + monto, 0)
  return [
    { venta, fecha: fechaDocumento, total: redondear2(total - agregado) },
    ...despues.map(([dia, monto]) => ({ venta, fecha: leerFechaFlexible(dia), total: monto })),
  ]
}

export function movimientosPeriodo(
  cliente: Cliente,
  { desde, hasta }: Periodo,
  cinta: readonly RenglonCinta[] = [],
): MovimientosPeriodo {
  // Until the end of the last day; a change of the clocks makes no difference to its date.
  const fin = sumarDias(hasta, 1).getTime()
  const dentro = (fecha: Date | undefined) =>
    fecha ? fecha >= desde && fecha.getTime() < fin : desde.getTime() < UN_DIA
  const ventas = buscar('ListaVentas')
  return {
    compras: ventas
      .deCliente(cliente.idCliente)
      .filter(venta => esVenta(venta) && !estaCancelada(venta))
      .flatMap(comprasDe)
      .filter(({ fecha }) => dentro(fecha))
      .sort((a, b) => momento(a.fecha) - momento(b.fecha)),
    cargos: cinta.filter(({ monto, deNota, fecha }) => monto > 0 && !deNota && dentro(fecha)),
    cinta: cinta.filter(({ fecha }) => dentro(fecha)).sort((a, b) => momento(a.fecha) - momento(b.fecha)),
    abonos: ventas.abonos
      // Those without a sale are lines of his tape.
      .filter(uno => uno.idCliente === cliente.idCliente && uno.uuidVenta !== '')
      .flatMap(uno => (esTraspaso(uno.abono) ? cambiadoEnCinta(uno, cinta) : uno))
      .filter(({ abono }) => dentro(abono.fechaAbono))
      .sort((a, b) => momento(a.abono.fechaAbono) - momento(b.abono.fechaAbono)),
  }
}

export const sumaCompras = ({ compras }: MovimientosPeriodo) =>
  redondear2(compras.reduce((suma, { total }) => suma + total, 0))

export const sumaCargos = ({ cargos }: MovimientosPeriodo) =>
  redondear2(cargos.reduce((suma, { monto }) => suma + monto, 0))

export const sumaPendiente = ({ compras }: MovimientosPeriodo) =>
  redondear2([...new Set(compras.map(({ venta }) => venta))].reduce((suma, v) => suma + v.saldoPendiente, 0))

export const sumaAbonos = ({ abonos }: Pick<MovimientosPeriodo, 'abonos'>) =>
  // An adjustment may also have raised the debt.
  redondear2(abonos.reduce((suma, { abono }) => suma - efectoEnSaldo(abono), 0))
