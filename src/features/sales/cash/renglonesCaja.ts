import type { CorteCaja } from './CorteCaja'
import type { ResumenCaja } from './ResumenCaja'

export interface RenglonCaja {
  readonly etiqueta: string
  readonly monto: number
  /** The figures that matter: what came in, and what is still to be handed over. */
  readonly fuerte?: true
}

type Cifras = Pick<
  ResumenCaja,
  | 'contado'
  | 'credito'
  | 'abonos'
  | 'cobrado'
  | 'efectivo'
  | 'tarjeta'
  | 'transferencia'
  | 'entradas'
  | 'gastos'
  | 'entregado'
  | 'reserva'
  | 'pendiente'
>

export const hayDinero = (monto: number): boolean => Math.abs(monto) > 0.009

/** The cash of a period from what was sold to what is left to hand over, in the words of every screen and paper. */
export function renglonesCaja(caja: Cifras): RenglonCaja[] {
  const si = (etiqueta: string, monto: number) => (hayDinero(monto) ? [{ etiqueta, monto }] : [])
  return [
    { etiqueta: 'Contado', monto: caja.contado },
    { etiqueta: 'Crédito', monto: caja.credito },
    { etiqueta: 'Abonos', monto: caja.abonos },
    { etiqueta: 'Real (cobrado)', monto: caja.cobrado, fuerte: true },
    ...si('Con tarjeta', caja.tarjeta),
    ...si('Por transferencia', caja.transferencia),
    { etiqueta: 'En efectivo', monto: caja.efectivo },
    ...si('Entradas de efectivo', caja.entradas),
    ...si('Gastos', caja.gastos),
    { etiqueta: 'Entregado', monto: caja.entregado },
    { etiqueta: 'Reserva', monto: caja.reserva },
    { etiqueta: 'A entregar (efectivo)', monto: caja.pendiente, fuerte: true },
  ]
}

export const renglonesCorte = (corte: CorteCaja): RenglonCaja[] =>
  renglonesCaja({ ...corte, credito: corte.totalCredito })
