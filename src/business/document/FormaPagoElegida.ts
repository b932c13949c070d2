import { leerTexto } from '#data/database/valores'
import { soloDigitos } from '#ui/fields/textoCampo'
import { METODO_SALDO_FAVOR } from './AbonoVenta'

/** One part of a sale that was paid in more than one way. */
export interface PartePago {
  readonly formaPagoSat: string
  readonly tipoCobro: string
  readonly monto: number
}

/** How a sale was paid. */
export interface FormaPagoElegida {
  readonly formaPagoSat: string
  /** Last four digits on the card's voucher. */
  readonly terminacionTarjeta: string
  /** Folio of a transfer and the like. */
  readonly folioPago: string
  /** Our own name of the form: "EFECTIVO", "TARJETA_DEBITO" … */
  readonly tipoCobro: string
  /** Still to be charged on the terminal, or by a payment link. */
  readonly cobrarConTerminal?: boolean
  readonly cobrarConLink?: boolean
  /** The approved terminal charge that pays the sale. */
  readonly idPagoTerminal?: number
  /** What of it stays with whoever charged it. */
  readonly comisionTerminal?: number
  /** Cash that the customer gave. */
  readonly recibido?: number
  readonly cambio?: number
  /** Where one form wasn't enough; the four fields above are then those of the largest part. */
  readonly partes?: readonly PartePago[]
  /** What he pays with money that he had left here; the form above is that of the rest. */
  readonly aFavor?: number
}

/** Some of it was paid in cash. On an invoice the larger part gives its name to the whole. */
export const conEfectivo = (pago: FormaPagoElegida, efectivo: number, resto: number): FormaPagoElegida => ({
  ...pago,
  formaPagoSat: efectivo > resto ? '01' : pago.formaPagoSat,
  tipoCobro: 'MIXTO',
  partes: [
    { formaPagoSat: '01', tipoCobro: 'EFECTIVO', monto: efectivo },
    { formaPagoSat: pago.formaPagoSat, tipoCobro: pago.tipoCobro, monto: resto },
  ],
})

export interface FormaPagoVenta {
  readonly clave: string
  readonly claveSat: string
  readonly etiqueta: string
  readonly formaInterna: string
  readonly pideReferencia?: true
  readonly pideTerminacion?: true
}

/** In the order of their number keys. Transfer and deposit share the SAT key. */
export const formasPagoVenta: readonly [FormaPagoVenta, ...FormaPagoVenta[]] = [
  { clave: '01', claveSat: '01', etiqueta: '01 — Efectivo', formaInterna: 'EFECTIVO' },
  {
    clave: '03',
    claveSat: '03',
    etiqueta: '03 — Transferencia electrónica',
    formaInterna: 'TRANSFERENCIA',
    pideReferencia: true,
  },
  {
    clave: '03D',
    claveSat: '03',
    etiqueta: '03 — Depósito bancario',
    formaInterna: 'DEPOSITO',
    pideReferencia: true,
  },
  {
    clave: '04',
    claveSat: '04',
    etiqueta: '04 — Tarjeta de crédito',
    formaInterna: 'TARJETA_CREDITO',
    pideTerminacion: true,
  },
  {
    clave: '28',
    claveSat: '28',
    etiqueta: '28 — Tarjeta de débito',
    formaInterna: 'TARJETA_DEBITO',
    pideTerminacion: true,
  },
]

export const formaPagoPorClave = (clave: string) =>
  formasPagoVenta.find(forma => forma.clave === clave.trim())

/** The form that a stored payment was made with; cash where that can't be told. */
export function claveInicialFormaPago(claveSat: string, formaInterna = ''): string {
  if (formaInterna.trim().toUpperCase() === 'DEPOSITO') return '03D'
  return formasPagoVenta.find(forma => forma.claveSat === claveSat.trim())?.clave ?? '01'
}

export const validarTerminacionVoucher = (texto: string): string | undefined =>
  soloDigitos(texto).length === 4 ? undefined : 'Indica los 4 dígitos de la terminación del voucher'

export const referenciaPago40 = (texto: unknown) => leerTexto(texto).trim().slice(0, 40)

/** A sale on credit, which nobody has paid yet. */
export const SIN_PAGO: FormaPagoElegida = {
  formaPagoSat: '',
  terminacionTarjeta: '',
  folioPago: '',
  tipoCobro: '',
}

/** The whole in cash. */
export const EN_EFECTIVO: FormaPagoElegida = { ...SIN_PAGO, formaPagoSat: '01', tipoCobro: 'EFECTIVO' }

/** One word for each payment form, however it was written. Cash is "CONTADO". */
export function normalizarFormaPago(texto: string): string {
  const formas: Record<string, string> = {
    credito: 'CREDITO',
    crédito: 'CREDITO',
    tarjeta: 'TARJETA',
    transferencia: 'TRANSFERENCIA',
    mixto: 'MIXTO',
    saldo_favor: METODO_SALDO_FAVOR,
  }
  return formas[texto.trim().toLowerCase()] ?? 'CONTADO'
}

/** As the cloud's rows name it. */
export function formaEnNube(formaPago: string): string {
  const forma = normalizarFormaPago(formaPago)
  return forma === 'CONTADO' ? 'efectivo' : forma.toLowerCase()
}
