/*
 * Turns the cloud's JSON about a charge into a CobroTerminal and works out from that plain record
 * what the rest of the program asks: its label, why no money came in, whether it is finished, and
 * which payment form it stands for. leerCobro fills gaps with defaults, so the functions after it
 * need no null checks on the required fields. Money counts by estado: esCobroEfectivo says that it
 * was received, and estaPagado takes away what was fully refunded. estaTerminado and motivoDeCobro
 * build on these two, so a new state has to be placed in them first. Nothing here keeps state or
 * calls out.
 */
import type { FormaPagoElegida } from '#business/document/FormaPagoElegida'
import {
  leerEnteroFlexible,
  leerFechaFlexible,
  leerRealFlexible,
  leerTexto,
  redondear2,
  textoONulo,
} from '#data/database/valores'

export type OrigenCobro = 'VENTA' | 'ABONO'

/** A charge by card terminal or payment link, as the cloud tells of it. */
export interface CobroTerminal {
  /**
   * 0 when the JSON has no readable number, so 0 stands for "unknown" and not for a real charge.
   */
  readonly idPagoTerminal: number
  /** "VENTA" or "ABONO": what it pays. */
  readonly origen: string
  /** "POINT" for a terminal. */
  readonly canal: string
  readonly monto: number
  readonly terminalId: string
  /**
   * Kept as plain text: a state that is missing in ESTADOS still gets through, and then counts as
   * neither received nor pending.
   */
  readonly estado: string
  /** Tied to what it pays. */
  readonly aplicado: boolean
  /**
   * 0 when absent. From 0.01 upwards cobraJusto no longer takes the charge as a match, even if
   * monto equals the total.
   */
  readonly montoReembolsado: number
  readonly folioVenta?: string
  readonly aliasTerminal?: string
  readonly mpOrderId?: string
  readonly mpPreferenceId?: string
  /** Of a payment link. */
  readonly initPoint?: string
  readonly mpPaymentId?: string
  /** Why it was refused. */
  readonly detalleEstadoMp?: string
  readonly tipoTarjeta?: string
  readonly marcaTarjeta?: string
  readonly last4?: string
  /**
   * Stays undefined when it is not told, unlike monto; formaPagoDeCobro turns that into 0.
   */
  readonly comision?: number
  readonly neto?: number
  readonly nombreUsuario?: string
  readonly fechaCreacion?: Date
  readonly fechaAprobacion?: Date
}

type Json = Record<string, unknown>

/**
 * Only null and undefined take the default; an empty string is handed to leerTexto like any other
 * value.
 */
const textoCon = (valor: unknown, siFalta = '') => (valor == null ? siFalta : leerTexto(valor))

/**
 * Flags must be exactly true: the text "true" or the number 1 reads as false. A missing estado
 * becomes PENDIENTE, which keeps the charge open for estaTerminado unless it is already applied.
 */
export const leerCobro = (json: Json): CobroTerminal => ({
  idPagoTerminal: leerEnteroFlexible(json.idPagoTerminal) ?? 0,
  origen: textoCon(json.origen, 'VENTA'),
  canal: textoCon(json.canal, 'POINT'),
  monto: leerRealFlexible(json.monto) ?? 0,
  terminalId: textoCon(json.terminalId),
  estado: textoCon(json.estado, 'PENDIENTE'),
  aplicado: json.aplicado === true,
  montoReembolsado: leerRealFlexible(json.montoReembolsado) ?? 0,
  folioVenta: textoONulo(json.folioVenta),
  aliasTerminal: textoONulo(json.aliasTerminal),
  mpOrderId: textoONulo(json.mpOrderId),
  mpPreferenceId: textoONulo(json.mpPreferenceId),
  initPoint: textoONulo(json.initPoint),
  mpPaymentId: textoONulo(json.mpPaymentId),
  detalleEstadoMp: textoONulo(json.detalleEstadoMp),
  tipoTarjeta: textoONulo(json.tipoTarjeta),
  marcaTarjeta: textoONulo(json.marcaTarjeta),
  last4: textoONulo(json.last4),
  comision: leerRealFlexible(json.comision),
  neto: leerRealFlexible(json.neto),
  nombreUsuario: textoONulo(json.nombreUsuario),
  fechaCreacion: leerFechaFlexible(json.fechaCreacion),
  fechaAprobacion: leerFechaFlexible(json.fechaAprobacion),
})

const ESTADOS: Readonly<Record<string, string>> = {
  PENDIENTE: 'Esperando pago',
  APROBADO: 'Aprobado',
  RECHAZADO: 'Rechazado',
  CANCELADO: 'Cancelado',
  EXPIRADO: 'Expirado',
  REEMBOLSADO: 'Reembolsado',
  REEMBOLSO_PARCIAL: 'Reembolso parcial',
}

/**
 * A state without a label is shown as it came, so the screen never ends up with nothing because of
 * a new one.
 */
export const etiquetaEstadoCobro = (estado: string): string => ESTADOS[estado] ?? estado

/** The money was received. */
export const esCobroEfectivo = ({ estado }: Pick<CobroTerminal, 'estado'>): boolean =>
  ['APROBADO', 'REEMBOLSO_PARCIAL', 'REEMBOLSADO'].includes(estado)

/** … and is still here. */
export const estaPagado = (cobro: Pick<CobroTerminal, 'estado'>): boolean =>
  esCobroEfectivo(cobro) && cobro.estado !== 'REEMBOLSADO'

/** What can be told to whoever stands there with his card; how Mercado Pago calls it ends with these words. */
const MOTIVOS: Readonly<Record<string, string>> = {
  insufficient_amount: 'no tiene fondos suficientes',
  bad_filled_security_code: 'el código de seguridad no es correcto',
  bad_filled_card_number: 'el número de tarjeta no es correcto',
  bad_filled_date: 'la fecha de vencimiento no es correcta',
  call_for_authorize: 'el cliente tiene que autorizarlo con su banco',
  card_disabled: 'la tarjeta no está activa: el cliente la activa con su banco',
  duplicated_payment: 'ya se hizo un pago igual; revísalo en Conciliación',
  max_attempts: 'demasiados intentos: pide otra tarjeta',
  high_risk: 'Mercado Pago no lo permitió: pide otra forma de pago',
  invalid_installments: 'la tarjeta no acepta esos meses',
  other_reason: 'el banco no lo aceptó: pide otra tarjeta',
  card_error: 'no se pudo leer la tarjeta',
}

/** Why nothing came in. */
export function motivoDeCobro(cobro: CobroTerminal): string | undefined {
  // The default lets the search below run on a charge without detail; no ending matches an empty
  // text.
  const { detalleEstadoMp = '' } = cobro
  // A charge that was refunded in full gives no reason either, since its money did come in.
  if (esCobroEfectivo(cobro)) return undefined
  // Compares endings, in lower case, because the detail carries a prefix: "cc_rejected_high_risk"
  // finds high_risk.
  const conocido = Object.keys(MOTIVOS).find(final => detalleEstadoMp.toLowerCase().endsWith(final))
  // An unknown detail is returned raw, and an empty one becomes undefined, so callers can test for
  // a reason simply.
  return conocido ? MOTIVOS[conocido] : detalleEstadoMp || undefined
}

/** Nothing more can come of it: it failed, was given back, or has paid something already. */
export const estaTerminado = (cobro: CobroTerminal): boolean =>
  cobro.aplicado || (cobro.estado !== 'PENDIENTE' && !estaPagado(cobro))

/**
 * The approval date wins; a charge that was not approved falls back to the day it was created.
 */
export const fechaDeCobro = ({ fechaAprobacion, fechaCreacion }: CobroTerminal): Date | undefined =>
  fechaAprobacion ?? fechaCreacion

/**
 * Exactly four digits: a missing last4 becomes an empty text and fails, as do "123" and "12a4".
 */
export const tieneTerminacionValida = ({ last4 = '' }: Pick<CobroTerminal, 'last4'>): boolean =>
  /^\d{4}$/.test(last4)

/** How people name it. */
export const referenciaCobro = (cobro: CobroTerminal): string =>
  cobro.mpPaymentId ?? cobro.mpOrderId ?? cobro.mpPreferenceId ?? `#${cobro.idPagoTerminal}`

/**
 * Exact match: a missing or different card type is treated as credit.
 */
const esDebito = ({ tipoTarjeta }: CobroTerminal) => tipoTarjeta === 'debit'
/**
 * Shares esDebito with tipoCobroDeTarjeta, so the SAT key and the internal type cannot disagree:
 * "debit" gives 28 with TARJETA_DEBITO, the rest 04 with TARJETA_CREDITO.
 */
export const formaPagoSatDeTarjeta = (cobro: CobroTerminal): string => (esDebito(cobro) ? '28' : '04')
const tipoCobroDeTarjeta = (cobro: CobroTerminal): string =>
  esDebito(cobro) ? 'TARJETA_DEBITO' : 'TARJETA_CREDITO'

/** The payment form that a charge was. */
export const formaPagoDeCobro = (cobro: CobroTerminal): FormaPagoElegida => ({
  formaPagoSat: formaPagoSatDeTarjeta(cobro),
  terminacionTarjeta: cobro.last4 ?? '',
  folioPago: '',
  tipoCobro: tipoCobroDeTarjeta(cobro),
  idPagoTerminal: cobro.idPagoTerminal,
  comisionTerminal: cobro.comision ?? 0,
})

/** Is a charge's amount what there is to pay? */
export const cobraJusto = ({ monto, montoReembolsado }: CobroTerminal, total: number): boolean =>
  montoReembolsado < 0.01 && Math.abs(monto - redondear2(total)) < 0.01
