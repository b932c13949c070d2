import { type AbonoVenta, dineroDe, estaAnulado } from '#business/document/AbonoVenta'
import { COLUMNAS_PAGO, cobradoEn, type FormaCobro } from '#business/document/cobros'
import {
  type DetalleVenta,
  esCredito,
  estaCancelada,
  estaTimbrada,
  esVenta,
} from '#business/document/DocumentoVenta'
import { devolverLotes } from '#business/document/lotesDeLineas'
import { registrarOperacion } from '#data/sync/operaciones'
import type { Permiso } from '#features/access/pedirPermiso'
import { buscar } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import { devolverKits, filaCancelada } from '../filasVenta'
import { anularGuardados, complementoTimbrado, filasAnuladas } from './anularAbono'
import { cambiarGuardada } from './cambiarGuardada'

const vivos = ({ abonos }: DetalleVenta) => abonos.filter(abono => !estaAnulado(abono))

/** Money that was counted or handed over can't be taken out of the drawer again. */
function yaEntregado(abono: AbonoVenta): boolean {
  const { fechaAbono } = abono
  if (!fechaAbono || dineroDe(abono) <= 0) return false
  const { ultimoCorte, entregas } = buscar('ServicioCaja')
  return (
    (ultimoCorte !== undefined && fechaAbono <= ultimoCorte) ||
    entregas.some(({ fecha }) => fecha !== undefined && fecha >= fechaAbono)
  )
}

/** Why this sale can't be cancelled, in words. */
export function fallaAlCancelar(venta: DetalleVenta): string | undefined {
  if (!esVenta(venta)) return 'Solo se pueden cancelar ventas confirmadas'
  if (estaCancelada(venta)) return 'Solo se pueden cancelar ventas cerradas desde el historial'
  if (estaTimbrada(venta)) return 'Cancele el CFDI antes de cancelar la venta'
  const abonos = vivos(venta)
  if (abonos.some(complementoTimbrado))
    return 'Un abono de esta venta tiene complemento de pago timbrado: cancélelo primero'
  if (abonos.some(yaEntregado))
    return 'Los abonos de esta venta ya entraron en un corte de caja o en una entrega de cuentas'
  return undefined
}

const DEVUELTO: Record<FormaCobro, string> = {
  EFECTIVO: 'en efectivo',
  TARJETA: 'a su tarjeta',
  TRANSFERENCIA: 'por transferencia',
}

/** What was paid by card never lay in the drawer, and isn't given back out of it. */
const porDevolver = (venta: DetalleVenta): string =>
  COLUMNAS_PAGO.map(([forma]) => ({ forma, monto: cobradoEn(venta, forma) }))
    .filter(({ monto }) => monto > 0)
    .map(({ forma, monto }) => `${formatearDinero(monto)} ${DEVUELTO[forma]}`)
    .join(' y ')

/** What cancelling means for stock, debt and drawer. */
export function consecuencias(venta: DetalleVenta): string {
  const { folio, saldoPendiente: saldo } = venta
  const abonado = vivos(venta).reduce((suma, abono) => suma + dineroDe(abono), 0)
  const deuda = !esCredito(venta)
    ? `En contado: no aplica deuda del cliente. Devuelve ${porDevolver(venta) || formatearDinero(0)}.`
    : saldo > 0.009
      ? `En crédito: se restará ${formatearDinero(saldo)} de la deuda pendiente del cliente (lo que aún no se había pagado de esta venta).`
      : 'En crédito: la venta ya está pagada; la deuda del cliente no requiere ajuste adicional al cancelar.'
  const devolver =
    abonado > 0.009
      ? `\n- Tiene ${formatearDinero(abonado)} en abonos: se eliminarán junto con la venta (devuelva ese dinero al cliente).`
      : ''
  return `¿Cancelar la venta ${folio}? Esta acción no se puede deshacer.\n\n- Se devolverán al inventario las cantidades vendidas de cada artículo.\n- ${deuda}${devolver}`
}

/** Takes a sale back: stock, debt and payments are as if it had never been; it stays in the history, marked. */
export async function cancelarVenta(
  venta: DetalleVenta,
  _permiso: Permiso<'acc.ventas.cancelar'>,
): Promise<void> {
  const falla = fallaAlCancelar(venta)
  if (falla) throw new Error(falla)
  const abonos = vivos(venta)
  const devolucion = buscar('ServicioCaja').devolucionPor(venta)
  const kits = await devolverKits(venta)
  await registrarOperacion({
    tipo: 'venta.cancelar',
    descripcion: `Cancelar venta ${venta.folio}`,
    enEquipo: tx => {
      cambiarGuardada(tx, venta.idUuid, { estadoDocumento: 'CANCELADA' })
      anularGuardados(tx, abonos)
      if (devolucion) tx.guardar('caja_mov_local', devolucion)
      devolverLotes(tx, venta.items)
    },
    filas: [filaCancelada(venta.idUuid), ...filasAnuladas(abonos), ...kits],
  })
}
