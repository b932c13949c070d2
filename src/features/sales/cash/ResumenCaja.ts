import { type AbonoCobrado, dineroDe } from '#business/document/AbonoVenta'
import { cobradoEn, type FormaCobro, fiado, formaDeCobro } from '#business/document/cobros'
import { estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'
import type { EntregaCaja, MovimientoCaja } from './movimientosCaja'

/** Money since the last cut. Home, breakdown, cut and its PDF show these figures and no others. */
export interface ResumenCaja {
  readonly desde: Date
  readonly documentos: number
  /** Of the sales: what was paid at once, in whatever form, and what was not. */
  readonly contado: number
  readonly credito: number
  /** Collected on older sales. */
  readonly abonos: number
  /** What really came in: `efectivo`, `tarjeta` and `transferencia` together. */
  readonly cobrado: number
  readonly efectivo: number
  readonly tarjeta: number
  readonly transferencia: number
  /** Cash that came and went without a sale. */
  readonly entradas: number
  readonly gastos: number
  readonly entregado: number
  /** What is left of the reserve; expenses are paid out of it first. */
  readonly reserva: number
  /** Cash that by all this lies in the drawer and isn't reserved. Below zero somebody handed over more than he took. */
  readonly saldo: number
  /** Still to be handed over. */
  readonly pendiente: number
}

export interface MovimientosCaja {
  readonly ventas: readonly ResumenVenta[]
  readonly abonos: readonly AbonoCobrado[]
  readonly entregas: readonly EntregaCaja[]
  readonly movimientos: readonly MovimientoCaja[]
}

/** The money that payments brought in. */
export const sumarAbonos = (abonos: readonly AbonoCobrado[], forma?: FormaCobro): number =>
  redondear2(
    abonos.reduce(
      (suma, { abono }) =>
        !forma || formaDeCobro(abono.metodoPago) === forma ? suma + dineroDe(abono) : suma,
      0,
    ),
  )

/** Quotes and what was cancelled don't count. */
export const cuenta = (venta: ResumenVenta): boolean => esVenta(venta) && !estaCancelada(venta)

const sumar = <T>(lista: readonly T[], monto: (uno: T) => number) =>
  redondear2(lista.reduce((suma, uno) => suma + monto(uno), 0))

/** How many sales there were, and for how much. */
export function sumarVentas(ventas: readonly ResumenVenta[]) {
  const cuentan = ventas.filter(cuenta)
  return { documentos: cuentan.length, total: sumar(cuentan, ({ total }) => total) }
}

/** What expenses have left of the reserves: each takes from those that were put aside before it. */
function reservaQueQueda({ entregas, movimientos }: MovimientosCaja): number {
  const pasos = [
    ...entregas.map(({ fecha, montoReserva }) => ({ fecha, monto: montoReserva })),
    ...movimientos.flatMap(({ tipo, fecha, monto }) => (tipo === 'salida' ? { fecha, monto: -monto } : [])),
  ].sort((a, b) => Number(a.fecha ?? 0) - Number(b.fecha ?? 0))
  return redondear2(pasos.reduce((queda, { monto }) => Math.max(0, queda + monto), 0))
}

export function resumirCaja(desde: Date, caja: MovimientosCaja): ResumenCaja {
  const { abonos, entregas, movimientos } = caja
  const cuentan = caja.ventas.filter(cuenta)
  const cobradas = (forma: FormaCobro) =>
    redondear2(sumar(cuentan, venta => cobradoEn(venta, forma)) + sumarAbonos(abonos, forma))
  const [efectivo, tarjeta, transferencia] = [
    cobradas('EFECTIVO'),
    cobradas('TARJETA'),
    cobradas('TRANSFERENCIA'),
  ]
  const delTipo = (cual: MovimientoCaja['tipo']) =>
    sumar(movimientos, ({ tipo, monto }) => (tipo === cual ? monto : 0))
  const [entradas, gastos] = [delTipo('entrada'), delTipo('salida')]
  const entregado = sumar(entregas, entrega => entrega.montoEntregado)
  const reserva = reservaQueQueda(caja)
  const saldo = redondear2(efectivo + entradas - gastos - entregado - reserva)
  return {
    desde,
    documentos: cuentan.length,
    contado: sumar(cuentan, venta => venta.total - fiado(venta)),
    credito: sumar(cuentan, fiado),
    abonos: sumarAbonos(abonos),
    cobrado: redondear2(efectivo + tarjeta + transferencia),
    efectivo,
    tarjeta,
    transferencia,
    entradas,
    gastos,
    entregado,
    reserva,
    saldo,
    pendiente: Math.max(0, saldo),
  }
}
