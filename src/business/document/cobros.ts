import { redondear2 } from '#data/database/valores'
import { buscarOpcional } from '#registry'
import { formatearDinero } from '#ui/text/formato'
import {
  type AbonoVenta,
  conLoQueDejo,
  deSaldoFavor,
  efectoEnSaldo,
  estaAnulado,
  METODO_SALDO_FAVOR,
} from './AbonoVenta'
import { type DetalleVenta, esCredito, fiado, type ResumenVenta } from './DocumentoVenta'
import { anticipoDe } from './EncargoVenta'
import { normalizarFormaPago, type PartePago } from './FormaPagoElegida'

/** In the drawer, or on its way to the bank. */
export type FormaCobro = 'EFECTIVO' | 'TARJETA' | 'TRANSFERENCIA'

/** Under which column the cloud keeps each part of a mixed sale. */
export const COLUMNAS_PAGO: readonly [forma: FormaCobro, columna: string][] = [
  ['EFECTIVO', 'pago_efectivo'],
  ['TARJETA', 'pago_tarjeta'],
  ['TRANSFERENCIA', 'pago_transferencia'],
]

/** "TARJETA_DEBITO" is a card, a deposit is a transfer, and what isn't known is cash. */
export function formaDeCobro(texto: string): FormaCobro {
  const forma = texto.trim().toUpperCase()
  if (forma.startsWith('TARJETA')) return 'TARJETA'
  return forma === 'TRANSFERENCIA' || forma === 'DEPOSITO' ? 'TRANSFERENCIA' : 'EFECTIVO'
}

export const sumarPartes = (partes: readonly PartePago[], forma: FormaCobro): number =>
  redondear2(
    partes.reduce(
      (suma, { tipoCobro, monto }) => (formaDeCobro(tipoCobro) === forma ? suma + monto : suma),
      0,
    ),
  )

/** By how much he owes less since, by other money that came in for it or was never asked for, or more, as by its invoice's VAT. */
function pagadoDespues(venta: ResumenVenta & Partial<Pick<DetalleVenta, 'abonos'>>): number {
  const abonos =
    venta.abonos ??
    buscarOpcional('ListaVentas')
      ?.abonosDe(venta)
      .map(({ abono }) => abono) ??
    []
  return abonos.reduce((suma, abono) => (conLoQueDejo(abono) ? suma : suma - efectoEnSaldo(abono)), 0)
}

/** What he paid of a cash sale with money that he had left here: it is on his account until that has paid it. */
export function pagadoConSaldo(venta: ResumenVenta): number {
  const aCuenta = esCredito(venta) ? 0 : fiado(venta)
  return aCuenta && Math.max(0, redondear2(aCuenta - venta.saldoPendiente - pagadoDespues(venta)))
}

/** What was paid later, or taken back: with his balance he paid a cash sale at once. */
export const pagosDespues = (venta: DetalleVenta): readonly AbonoVenta[] =>
  esCredito(venta) ? venta.abonos : venta.abonos.filter(abono => estaAnulado(abono) || !deSaldoFavor(abono))

/** What his balance had paid alone is on his account once that was taken back. Lists call cash of other tills "EFECTIVO". */
function formaDicha({ formaPago }: ResumenVenta, conSaldo: number): string {
  if (formaPago === METODO_SALDO_FAVOR) return conSaldo > 0.009 ? 'SALDO A FAVOR' : 'CREDITO'
  return formaPago === 'EFECTIVO' ? 'CONTADO' : formaPago
}

/** In capitals, as papers have it: "CONTADO", "TARJETA Y SALDO A FAVOR". */
export function nombreFormaPago(venta: ResumenVenta): string {
  const conSaldo = pagadoConSaldo(venta)
  const forma = formaDicha(venta, conSaldo)
  return conSaldo > 0.009 && venta.formaPago !== METODO_SALDO_FAVOR ? `${forma} Y SALDO A FAVOR` : forma
}

/**
 * "MIXTO: efectivo $100.00 · tarjeta $82.00", any other form by its word; "Anticipo $600.00 · tarjeta $600.00" after a deposit,
 * "CONTADO: efectivo $89.20 · de su saldo a favor $50.00" where that paid a part.
 */
export function textoFormaPago(venta: ResumenVenta): string {
  const { partes } = venta
  const anticipo = anticipoDe(venta)
  const aCuenta = esCredito(venta) ? 0 : fiado(venta)
  const conSaldo = pagadoConSaldo(venta)
  const formaPago = formaDicha(venta, conSaldo)
  if (!partes && !anticipo && (!aCuenta || conSaldo === venta.total)) return formaPago
  const montos = COLUMNAS_PAGO.map(([forma]) => [forma.toLowerCase(), cobradoEn(venta, forma)] as const)
  const fiados = [
    ['de su saldo a favor', conSaldo],
    ['a su cuenta', aCuenta - conSaldo],
    ['a crédito', aCuenta ? 0 : anticipo && fiado(venta)],
  ] as const
  const textos = [...montos, ...fiados].flatMap(([nombre, monto]) =>
    monto > 0.009 ? `${nombre} ${formatearDinero(monto)}` : [],
  )
  if (anticipo) return [`Anticipo ${formatearDinero(anticipo)}`, ...textos].join(' · ')
  return textos.length > 0 ? `${formaPago}: ${textos.join(' · ')}` : formaPago
}

/** The money that came in with it, in whatever form: neither what was paid before nor what is on his account. */
export const cobradoAlVender = (venta: ResumenVenta): number =>
  redondear2(venta.total - anticipoDe(venta) - fiado(venta))

/** What was paid at once in that form. */
export function cobradoEn(venta: ResumenVenta, forma: FormaCobro): number {
  if (venta.partes) return sumarPartes(venta.partes, forma)
  const suya = formaDeCobro(normalizarFormaPago(venta.formaPago))
  return suya === forma ? cobradoAlVender(venta) : 0
}
