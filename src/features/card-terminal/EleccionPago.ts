import { makeAutoObservable } from 'mobx'
import {
  claveInicialFormaPago,
  conEfectivo,
  type FormaPagoElegida,
  type FormaPagoVenta,
  formaPagoPorClave,
  formasPagoVenta,
  referenciaPago40,
  SIN_PAGO,
  validarTerminacionVoucher,
} from '#business/document/FormaPagoElegida'
import { redondear2 } from '#data/database/valores'
import { soloDigitos } from '#ui/fields/textoCampo'
import { formatearDinero, leerDinero } from '#ui/text/formato'

export interface OpcionesEleccion {
  /** What there is to pay: then cash is counted and change given. */
  total?: number
  /** What the customer has in his favour, and may pay with. */
  aFavor?: number
  /** Cash that lies on the counter already. */
  recibido?: number
  inicial?: Partial<FormaPagoElegida>
  /** Whether terminal and link can be used now: that may become known while the window is open. */
  cobrador?: { readonly ofreceTerminal: boolean; readonly ofreceLink: boolean }
}

const BILLETES = [20, 50, 100, 200, 500, 1000]
const EFECTIVO = '01'

/**
 * The cashier says how a customer pays. Cash that falls short ends nothing: only who asks for it pays the rest another
 * way.
 */
export class EleccionPago {
  /** "MP" and "MP_LINK" charge by terminal and by link; they are no payment forms. */
  clave: string
  textoRecibido: string
  voucher: string
  folio: string
  error: string | undefined
  /** Cash already counted out of a larger total. */
  parteEfectivo = 0
  usaFavor = false

  constructor(private readonly opciones: OpcionesEleccion = {}) {
    const {
      formaPagoSat = EFECTIVO,
      tipoCobro,
      terminacionTarjeta = '',
      folioPago = '',
    } = opciones.inicial ?? {}
    this.textoRecibido = opciones.recibido ? String(opciones.recibido) : ''
    this.clave = claveInicialFormaPago(formaPagoSat, tipoCobro)
    this.voucher = soloDigitos(terminacionTarjeta)
    this.folio = referenciaPago40(folioPago)
    makeAutoObservable<this, 'opciones'>(this, { opciones: false }, { autoBind: true })
  }

  /** What there is to choose from at first: the place in it is its number for as long as the window is open. */
  private get todas(): readonly string[] {
    const { ofreceTerminal, ofreceLink } = this.opciones.cobrador ?? {}
    return [
      ...formasPagoVenta.map(forma => forma.clave),
      ...(ofreceTerminal ? ['MP'] : []),
      ...(ofreceLink ? ['MP_LINK'] : []),
    ]
  }

  /** All that can be chosen, in the order of the arrow keys. */
  get claves(): readonly string[] {
    if (this.parteEfectivo > 0) return this.todas.filter(clave => clave !== EFECTIVO)
    // A charge that is found again after a restart must have been for all of the ticket.
    return this.usaFavor ? this.todas.filter(clave => formaPagoPorClave(clave)) : this.todas
  }

  /** How much of it his balance can pay; 0 where there is none, or part of the rest lies on the counter. */
  get favorPosible(): number {
    const { aFavor = 0, total = 0 } = this.opciones
    return this.parteEfectivo === 0 ? redondear2(Math.min(aFavor, total)) : 0
  }

  get deFavor(): number {
    const { aFavor = 0, total = 0 } = this.opciones
    return this.usaFavor ? redondear2(Math.min(aFavor, total)) : 0
  }

  alternarFavor() {
    if (!this.favorPosible) return
    this.usaFavor = !this.usaFavor
    this.elegir(this.claves.includes(this.clave) ? this.clave : this.claves[0]!)
  }

  /** The key that chooses it. */
  numeroDe(clave: string): number {
    return this.todas.indexOf(clave) + 1
  }

  /** The chosen payment form; nothing for terminal and link. */
  get forma(): FormaPagoVenta | undefined {
    return formaPagoPorClave(this.clave)
  }

  get porPagar(): number {
    return redondear2((this.opciones.total ?? 0) - this.parteEfectivo - this.deFavor)
  }

  get cuentaEfectivo(): boolean {
    return this.opciones.total !== undefined && this.clave === EFECTIVO
  }

  /** An empty field means that the exact amount was given. */
  get recibido(): number {
    return this.textoRecibido.trim() ? Math.max(leerDinero(this.textoRecibido) ?? 0, 0) : this.porPagar
  }

  get cambio(): number {
    return redondear2(Math.max(this.recibido - this.porPagar, 0))
  }

  get falta(): number {
    return redondear2(Math.max(this.porPagar - this.recibido, 0))
  }

  /** What a customer hands over for such an amount: one note, or a few that come just above it. Nobody brings five of 20 or 200. */
  get billetes(): readonly number[] {
    const { porPagar } = this
    const juntos = BILLETES.flatMap(billete => {
      const cuantos = Math.ceil(porPagar / billete)
      const seJuntan = cuantos <= 2 || (billete !== 20 && billete !== 200)
      return seJuntan && cuantos * billete > porPagar ? cuantos * billete : []
    })
    return [...new Set(juntos)].slice(0, 4)
  }

  elegir(clave: string) {
    this.clave = clave
    this.error = undefined
  }

  elegirNumero(numero: number) {
    const clave = this.claves.find(una => this.numeroDe(una) === numero)
    if (clave) this.elegir(clave)
  }

  mover(paso: number) {
    const { claves } = this
    this.elegir(claves[(claves.indexOf(this.clave) + paso + claves.length) % claves.length]!)
  }

  recibir(texto: string) {
    this.textoRecibido = texto
    this.error = undefined
  }

  /** The cash that was given is a first part. */
  pagarResto() {
    if (!this.cuentaEfectivo || this.falta <= 0 || this.recibido <= 0) return
    this.parteEfectivo = this.recibido
    this.elegir(this.claves[0]!)
  }

  escribirVoucher(texto: string) {
    this.voucher = soloDigitos(texto).slice(0, 4)
    this.error = undefined
  }

  escribirFolio(texto: string) {
    this.folio = texto
  }

  /** The answer, or nothing while something is missing. */
  confirmar(): FormaPagoElegida | undefined {
    const { deFavor: aFavor } = this
    if (aFavor > 0 && this.porPagar <= 0) return { ...SIN_PAGO, aFavor }
    const pago = this.confirmarResto()
    return pago && aFavor > 0 ? { ...pago, aFavor } : pago
  }

  private confirmarResto(): FormaPagoElegida | undefined {
    const { forma } = this
    if (!forma) {
      const tarjeta = {
        formaPagoSat: '04',
        tipoCobro: 'TARJETA_CREDITO',
        terminacionTarjeta: '',
        folioPago: '',
      }
      const como = { cobrarConTerminal: this.clave === 'MP', cobrarConLink: this.clave === 'MP_LINK' }
      return this.conParte({ ...tarjeta, ...como })
    }
    if (this.cuentaEfectivo && this.falta > 0) {
      this.error = `Faltan ${formatearDinero(this.falta)}`
      return undefined
    }
    this.error = forma.pideTerminacion && validarTerminacionVoucher(this.voucher)
    if (this.error) return undefined
    const pago: FormaPagoElegida = {
      formaPagoSat: forma.claveSat,
      tipoCobro: forma.formaInterna,
      terminacionTarjeta: forma.pideTerminacion ? soloDigitos(this.voucher) : '',
      folioPago: forma.pideReferencia ? referenciaPago40(this.folio) : '',
    }
    if (this.cuentaEfectivo) return { ...pago, recibido: this.recibido, cambio: this.cambio }
    return this.conParte(pago)
  }

  private conParte(pago: FormaPagoElegida): FormaPagoElegida {
    return this.parteEfectivo > 0 ? conEfectivo(pago, this.parteEfectivo, this.porPagar) : pago
  }
}
