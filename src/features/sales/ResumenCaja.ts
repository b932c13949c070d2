import { redondear2 } from '#data/database/valores'
import { type AbonoCobrado, estaAnulado } from './AbonoVenta'
import { fiado } from './cobros'
import { estaCancelada, esVenta, type ResumenVenta } from './DocumentoVenta'
import type { EntregaCaja } from './EntregaCaja'

/** Money since the last cut. */
export interface ResumenCaja {
  readonly desde: Date
  readonly documentos: number
  /** Of the sales: what was paid at once, in whatever form, and what was not. */
  readonly contado: number
  readonly credito: number
  /** Collected on older sales. */
  readonly abonos: number
  /** What really came in. */
  readonly cobrado: number
  readonly entregado: number
  readonly reserva: number
  /** Still to be handed over. */
  readonly pendiente: number
}

export interface MovimientosCaja {
  readonly ventas: readonly ResumenVenta[]
  readonly abonos: readonly AbonoCobrado[]
  readonly entregas: readonly EntregaCaja[]
}

const COBROS = ['', 'ABONO', 'LIQUIDACION']

/** The money that payments brought in. An adjustment brings none. */
export const sumarAbonos = (abonos: readonly AbonoCobrado[]): number =>
  abonos.reduce((suma, { abono }) => {
    const cobra = COBROS.includes(abono.tipoMovimiento.trim().toUpperCase()) && !estaAnulado(abono)
    return cobra ? suma + abono.montoAbono : suma
  }, 0)

/** How many sales there were, and for how much. Quotes and what was cancelled don't count. */
export function sumarVentas(ventas: readonly ResumenVenta[]) {
  const cuentan = ventas.filter(venta => esVenta(venta) && !estaCancelada(venta))
  return {
    documentos: cuentan.length,
    total: redondear2(cuentan.reduce((suma, { total }) => suma + total, 0)),
  }
}

export function resumirCaja(desde: Date, { ventas, abonos, entregas }: MovimientosCaja): ResumenCaja {
  const cuentan = ventas.filter(venta => esVenta(venta) && !estaCancelada(venta))
  const sumar = <T>(lista: readonly T[], monto: (uno: T) => number) =>
    redondear2(lista.reduce((suma, uno) => suma + monto(uno), 0))
  const contado = sumar(cuentan, venta => venta.total - fiado(venta))
  const cobradoDespues = redondear2(sumarAbonos(abonos))
  const entregado = sumar(entregas, entrega => entrega.montoEntregado)
  const reserva = sumar(entregas, entrega => entrega.montoReserva)
  const cobrado = redondear2(contado + cobradoDespues)
  return {
    desde,
    documentos: cuentan.length,
    contado,
    credito: sumar(cuentan, fiado),
    abonos: cobradoDespues,
    cobrado,
    entregado,
    reserva,
    pendiente: Math.max(0, redondear2(cobrado - entregado - reserva)),
  }
}
