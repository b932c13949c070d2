import type { ResumenCaja } from './resumirCaja'

export interface RenglonCaja {
  readonly etiqueta: string
  readonly monto: number
  /** The figures that matter: what came in, and what is still to be handed over. */
  readonly fuerte?: true
}

export const hayDinero = (monto: number): boolean => Math.abs(monto) > 0.009

/** The cash of a period from what was sold to what is left to hand over, in the words of every screen and paper. */
export function renglonesCaja(caja: ResumenCaja): RenglonCaja[] {
  const si = (etiqueta: string, monto: number) => (hayDinero(monto) ? [{ etiqueta, monto }] : [])
  return [
    { etiqueta: 'Contado', monto: caja.contado },
    { etiqueta: 'Crédito', monto: caja.credito },
    { etiqueta: 'Abonos', monto: caja.abonos },
    { etiqueta: 'Real (cobrado)', monto: caja.cobrado, fuerte: true },
    ...si('Con tarjeta', caja.tarjeta),
    ...si('Por transferencia', caja.transferencia),
    ...si('Devuelto por el banco', caja.devueltoBanco),
    ...si('Quedó del corte anterior', caja.anterior),
    { etiqueta: 'En efectivo', monto: caja.efectivo },
    ...si('Entradas de efectivo', caja.entradas),
    ...si('Gastos', caja.gastos),
    ...si('Devoluciones', caja.devoluciones),
    { etiqueta: 'Entregado', monto: caja.entregado },
    { etiqueta: 'Reserva', monto: caja.reserva },
    { etiqueta: 'A entregar (efectivo)', monto: caja.pendiente, fuerte: true },
  ]
}
