import { type AbonoVenta, conLoQueDejo, dineroDe } from '#business/document/AbonoVenta'
import type { MovimientoCaja } from '#business/drawer/MovimientoCaja'
import { nombreDePersona } from '#business/drawer/PersonaCaja'
import { redondear2 } from '#data/database/valores'
import type { CajaDePersona, ResumenCaja } from './resumirCaja'

export interface RenglonCaja {
  readonly etiqueta: string
  readonly monto: number
  /** The figures that matter: what came in, and what is still to be handed over. */
  readonly fuerte?: true
}

export const hayDinero = (monto: number): boolean => Math.abs(monto) > 0.009

export const siHay = (etiqueta: string, monto: number): RenglonCaja[] =>
  hayDinero(monto) ? [{ etiqueta, monto }] : []

/** Put aside out of the drawer; below zero more was taken back into it. */
export const ahorroDeCaja = ({ ahorroDepositosCaja, ahorroRetirosCaja }: ResumenCaja): number =>
  redondear2(ahorroDepositosCaja - ahorroRetirosCaja)

/** Money that went out: below zero, so that a column adds up. */
const fuera = (monto: number): number => -monto || 0

const A_LA_VISTA = 4

/** Whose the cash is that is to be handed over, the most first; nothing where it is all one's. */
export function quienesEntregan(personas: readonly CajaDePersona[]): RenglonCaja[] {
  const suyas = personas.filter(({ pendiente }) => pendiente > 0.009)
  if (suyas.length < 2) return []
  return suyas
    .slice(0, A_LA_VISTA)
    .map(persona => ({ etiqueta: nombreDePersona(persona), monto: persona.pendiente }))
}

/** What came into the drawer and left it; together they are what is still to be handed over. */
export const renglonesCajon = (caja: ResumenCaja): RenglonCaja[] => [
  { etiqueta: 'En efectivo', monto: caja.efectivo },
  ...siHay('Ya había en la caja', caja.anterior),
  ...siHay('Entradas de efectivo', caja.entradas),
  ...siHay('Gastos', fuera(caja.gastos)),
  ...siHay('Compras y deudas (caja)', fuera(caja.pagosDeuda)),
  ...siHay('Ahorro (de caja)', fuera(ahorroDeCaja(caja))),
  ...siHay('Devoluciones', fuera(caja.devoluciones)),
  { etiqueta: 'Entregado', monto: fuera(caja.entregado) },
  { etiqueta: 'Reserva', monto: fuera(caja.reserva) },
]

/** How much of what was collected lies in the drawer: why not all of it can be handed over. */
export const renglonesEntrega = (caja: ResumenCaja, conCorte: boolean): RenglonCaja[] => [
  { etiqueta: 'Contado', monto: caja.contado },
  { etiqueta: 'Abonos cobrados', monto: caja.abonos },
  { etiqueta: `Cobrado${conCorte ? ' desde el último corte' : ''}`, monto: caja.cobrado, fuerte: true },
  ...siHay('Con tarjeta', fuera(caja.tarjeta)),
  ...siHay('Por transferencia', fuera(caja.transferencia)),
  ...renglonesCajon(caja).slice(1),
]

/** What will be in the bank is less than what was charged. */
const renglonesTerminal = ({ totalTerminalMp, comisionTerminalMp }: ResumenCaja): RenglonCaja[] => [
  { etiqueta: 'Terminal Mercado Pago (cobrado)', monto: totalTerminalMp },
  { etiqueta: 'Comisión Mercado Pago', monto: fuera(comisionTerminalMp) },
  { etiqueta: 'Neto Mercado Pago', monto: redondear2(totalTerminalMp - comisionTerminalMp) },
]

const CON_SALDO = 'Con saldo a favor'
const CON_ANTICIPO = 'Con anticipo'

/** The cash of a period from what was sold to what is left to hand over, in the words of every screen and paper. */
export const renglonesCaja = (caja: ResumenCaja): RenglonCaja[] => [
  { etiqueta: 'Contado', monto: caja.contado },
  { etiqueta: 'Crédito', monto: caja.credito },
  ...siHay(CON_SALDO, caja.saldoFavor),
  ...siHay(CON_ANTICIPO, caja.anticipo),
  { etiqueta: 'Abonos', monto: caja.abonos },
  { etiqueta: 'Real (cobrado)', monto: caja.cobrado, fuerte: true },
  ...siHay('Con tarjeta', caja.tarjeta),
  ...(hayDinero(caja.totalTerminalMp) ? renglonesTerminal(caja) : []),
  ...siHay('Por transferencia', caja.transferencia),
  ...siHay('Devuelto por el banco', fuera(caja.devueltoBanco)),
  ...renglonesCajon(caja),
  { etiqueta: 'A entregar (efectivo)', monto: caja.pendiente, fuerte: true },
]

/**
 * What was sold by how it was paid, the most first: together what "Contado", "Crédito", "Con saldo a favor" and "Con anticipo" say. Out of the drawer's own books, as
 * another till may have given a note of this one other lines since.
 */
export function ventasPorForma(movimientos: readonly MovimientoCaja[]): RenglonCaja[] {
  const sinDinero = ['credito', 'saldoFavor']
  const sumar = (forma: 'efectivo' | 'tarjeta' | 'transferencia' | 'credito' | 'saldoFavor' | 'anticipo') =>
    redondear2(
      movimientos.reduce(
        (suma, uno) => suma + (uno.tipo === 'venta' || sinDinero.includes(forma) ? uno[forma] : 0),
        0,
      ),
    )
  return [
    ...siHay('Efectivo', sumar('efectivo')),
    ...siHay('Tarjeta', sumar('tarjeta')),
    ...siHay('Transferencia', sumar('transferencia')),
    ...siHay('Crédito', sumar('credito')),
    ...siHay(CON_SALDO, sumar('saldoFavor')),
    ...siHay(CON_ANTICIPO, sumar('anticipo')),
  ].sort((una, otra) => otra.monto - una.monto)
}

/** What these payments brought in, though one may have been deleted at another till; and what only changed a balance. */
export function sumasDeAbonos(abonos: readonly AbonoVenta[]): RenglonCaja[] {
  const sumar = (monto: (abono: AbonoVenta) => number) =>
    redondear2(abonos.reduce((suma, abono) => suma + monto(abono), 0))
  const cobrado = (abono: AbonoVenta) => dineroDe({ ...abono, eliminado: 'N' })
  return [
    { etiqueta: 'Sumatoria cobrada', monto: sumar(cobrado), fuerte: true },
    ...siHay(
      'Desc./ajustes (no suman)',
      sumar(abono => (cobrado(abono) || conLoQueDejo(abono) ? 0 : abono.montoDescuento || abono.montoAbono)),
    ),
  ]
}
