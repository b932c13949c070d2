/*
 * Renews a pension by a month and charges its fee as a sale at the till. The two are separate
 * steps: renewing only moves the due date, and the notice that follows offers the charge. Both
 * work on the pension they are given, so a charge after a renewal needs the renewed record.
 */
import { avisarCobrado, cobrarConcepto } from '#features/pos/puertas'
import { tienePermiso } from '#nav/access/permisos'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { fechaCorta, formatearDinero } from '#ui/text/formato'
import { diasParaVencer, finRenovado, MES, mesDePension, obtenerPensiones, type Pension } from '../Pension'

/**
 * A fee of 0 or a user who may not sell hides the charge, both in the notice and in the list's
 * menu.
 */
export const seCobra = ({ cuotaMensual }: Pension): boolean =>
  cuotaMensual > 0 && tienePermiso('pag.ventas.crear')

/** The month that ends with its last day: once, however often somebody presses. */
export async function cobrarMes(pension: Pension): Promise<void> {
  const { placa, nombreCliente, cuotaMensual, fechaVencimiento } = pension
  const pago = await cobrarConcepto({
    encargo: mesDePension(pension),
    concepto: `Pensión ${placa} · ${nombreCliente} · hasta ${fechaCorta(fechaVencimiento)}`,
    importe: cuotaMensual,
  })
  // Without a payment there is nothing to announce, for example when the month had been charged
  // already.
  if (pago) avisarCobrado(`Pensión ${placa} cobrada: ${formatearDinero(cuotaMensual)}`, pago)
}

/** Tells until when it is paid, and offers to charge that. */
export function avisarPension(pension: Pension, hecho: string): void {
  mostrarAviso('Pensiones', `${hecho}, hasta el ${fechaCorta(pension.fechaVencimiento)}.`, {
    segundos: 10,
    ...(seCobra(pension) && {
      accion: {
        etiqueta: `Cobrar ${formatearDinero(pension.cuotaMensual)}`,
        alPresionar: () => void cobrarMes(pension),
      },
    }),
  })
}

export async function renovar(pension: Pension): Promise<void> {
  // Taken once, so the check and the new due date use the same day even if the question stays open
  // past midnight.
  const hoy = new Date()
  const { fechaVencimiento, nombreCliente } = pension
  // Whoever presses twice means one month.
  const otroMes =
    diasParaVencer(pension, hoy) < MES ||
    (await confirmarSiNo(
      '¿Renovar otros 30 días?',
      `La pensión de ${nombreCliente} ya llega hasta el ${fechaCorta(fechaVencimiento)}.`,
      { si: 'Renovar' },
    ))
  if (!otroMes) return
  const renovada = await obtenerPensiones().guardar(
    { ...pension, fechaVencimiento: finRenovado(pension, hoy) },
    pension,
  )
  // The saved record and not the old one, so the button in the notice charges the month just
  // added.
  avisarPension(renovada, 'Pensión renovada 30 días')
}
