import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { Permiso } from '#business/consent/pedirPermiso'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { inicioDelDia, sumarDias } from '#data/database/tiempo'
import { leerObjeto, leerObjetos, leerTexto, redondear2 } from '#data/database/valores'
import { hayConexion } from '#data/sync/MonitorConexion'
import { conCuenta } from '#data/sync/operaciones'
import { fechaIso } from '#ui/text/formato'
import { type CobroTerminal, fechaDeCobro, leerCobro, type OrigenCobro } from './CobroTerminal'
import {
  type ConfigMercadoPago,
  leerConfigMp,
  leerTerminales,
  listoParaCobrar,
  listoParaLink,
  type TerminalPoint,
} from './ConfigMercadoPago'

declare module '#registry' {
  interface Servicios {
    ServicioMercadoPago: ServicioMercadoPago
  }
}

interface NuevoCobro {
  readonly origen: OrigenCobro
  readonly monto: number
  /** Missing: by a payment link. */
  readonly terminalId?: string
}

interface AplicacionCobro {
  readonly folio: string
  readonly uuidAbono?: string
}

export interface CredencialesMp {
  readonly accessToken: string
  readonly webhookSecret: string
  readonly activo: boolean
  readonly modoPrueba: boolean
}

const RUTA = '/v1/mercadopago'
const VIGENCIA = 120_000

const cliente = () => new ClienteApi({ conexion: 15_000, recepcion: 30_000 })
const deTerminal = (terminalId: string) => `${RUTA}/terminales/${encodeURIComponent(terminalId)}`

function cobroDe(respuesta: unknown): CobroTerminal {
  const { cobro, initPoint } = leerObjeto(respuesta)
  const leido = leerObjeto(cobro)
  if (!Object.keys(leido).length) throw new Error('Respuesta sin cobro')
  return leerCobro({ ...leido, initPoint: initPoint || leido.initPoint })
}

/** Card charges. The cloud holds the keys and talks to the terminal; none of this waits in the queue. */
export class ServicioMercadoPago {
  /** As the cloud last told it; nothing while it hasn't. */
  private leida: { config?: ConfigMercadoPago; cuando: number; de: unknown } | undefined

  constructor() {
    makeAutoObservable<this, 'leida'>(this, { leida: observableRef }, { autoBind: true })
  }

  /** That of another business counts for nothing. */
  get config(): ConfigMercadoPago | undefined {
    return this.leida?.de === baseLocalAbierta() ? this.leida?.config : undefined
  }

  /** Whether there is somebody to charge for us, now. */
  private get hayNube(): boolean {
    return conCuenta() && hayConexion()
  }

  get ofreceTerminal(): boolean {
    return this.hayNube && this.config !== undefined && listoParaCobrar(this.config)
  }

  get ofreceLink(): boolean {
    return this.hayNube && this.config !== undefined && listoParaLink(this.config)
  }

  /** Before somebody pays. No customer waits for it: what it brings shows in the open window. */
  async refrescarConfig(): Promise<void> {
    const seSabe = this.config !== undefined && Date.now() - (this.leida?.cuando ?? 0) < VIGENCIA
    if (!this.hayNube || seSabe) return
    await this.leerConfig().catch(() => this.recordar(undefined))
  }

  private recordar(respuesta: unknown): ConfigMercadoPago | undefined {
    const config = leerObjeto(leerObjeto(respuesta).config)
    const leida = Object.keys(config).length ? leerConfigMp(config) : undefined
    runInAction(() => {
      this.leida = { config: leida ?? this.config, cuando: Date.now(), de: baseLocalAbierta() }
    })
    return leida
  }

  async leerConfig(): Promise<ConfigMercadoPago | undefined> {
    return this.recordar(await cliente().get(`${RUTA}/config`))
  }

  async guardarConfig(credenciales: CredencialesMp): Promise<ConfigMercadoPago | undefined> {
    return this.recordar(await cliente().put(`${RUTA}/config`, credenciales))
  }

  /** The address at which the owner allows it. */
  async iniciarOAuth(): Promise<string> {
    const url = leerTexto(leerObjeto(await cliente().post(`${RUTA}/oauth/iniciar`)).urlAutorizacion)
    if (!url) throw new Error('El servidor no devolvió URL de autorización')
    return url
  }

  async desconectar(): Promise<ConfigMercadoPago | undefined> {
    return this.recordar(await cliente().post(`${RUTA}/oauth/desconectar`))
  }

  async buscarTerminales(): Promise<TerminalPoint[]> {
    return leerTerminales(leerObjeto(await cliente().post(`${RUTA}/terminales/buscar`)).terminales)
  }

  async cambiarTerminal(terminalId: string, cambios: { alias?: string; activo?: boolean }): Promise<void> {
    await cliente().patch(deTerminal(terminalId), cambios)
  }

  async cambiarModo(terminalId: string, modo: 'PDV' | 'STANDALONE'): Promise<string> {
    const { mensaje } = leerObjeto(await cliente().post(`${deTerminal(terminalId)}/modo`, { modo }))
    return leerTexto(mensaje) || 'Modo actualizado'
  }

  /** The same key charges once, however often it is sent. */
  async crearCobro({ monto, ...datos }: NuevoCobro, clave: string): Promise<CobroTerminal> {
    const ruta = datos.terminalId ? 'cobros' : 'checkout/preferencias'
    const cuerpo = { ...datos, monto: redondear2(monto) }
    const cobro = cobroDe(await cliente().post(`${RUTA}/${ruta}`, cuerpo, { idempotencia: clave }))
    if (!datos.terminalId && !cobro.initPoint) throw new Error('Mercado Pago no devolvió el link de pago')
    return cobro
  }

  /** With `refrescar` the cloud asks anew how it stands. */
  async obtenerCobro(id: number, { refrescar = false } = {}): Promise<CobroTerminal> {
    const consulta = refrescar ? { refrescar: '1' } : undefined
    return cobroDe(await cliente().get(`${RUTA}/cobros/${id}`, { consulta }))
  }

  /** The answer tells whether the customer was quicker. */
  async cancelarCobro(id: number): Promise<CobroTerminal> {
    return cobroDe(await cliente().post(`${RUTA}/cobros/${id}/cancelar`))
  }

  /** Gives money back to a card. */
  async reembolsarCobro(
    { idPagoTerminal: id }: Pick<CobroTerminal, 'idPagoTerminal'>,
    monto: number,
    clave: string,
    _permiso: Permiso,
  ): Promise<CobroTerminal> {
    const cuerpo = { monto: redondear2(monto) }
    return cobroDe(await cliente().post(`${RUTA}/cobros/${id}/reembolsar`, cuerpo, { idempotencia: clave }))
  }

  /** Ties it to the sale that it paid, or on which it is a payment. */
  async aplicarCobro(id: number, { folio, uuidAbono }: AplicacionCobro): Promise<CobroTerminal> {
    const cuerpo = { folio: folio.trim(), ...(uuidAbono && { uuidAbono }) }
    return cobroDe(await cliente().post(`${RUTA}/cobros/${id}/aplicar`, cuerpo))
  }

  /** Those of these days, as days go here: the cloud's may end at another hour. */
  async listarCobros(desde: Date, hasta: Date): Promise<readonly CobroTerminal[]> {
    const consulta = { desde: fechaIso(sumarDias(desde, -1)), hasta: fechaIso(sumarDias(hasta, 1)) }
    const { cobros } = leerObjeto(await cliente().get(`${RUTA}/cobros`, { consulta }))
    const [inicio, fin] = [inicioDelDia(desde), sumarDias(hasta, 1)]
    return leerObjetos(cobros)
      .map(leerCobro)
      .filter(cobro => {
        const fecha = fechaDeCobro(cobro)
        return !fecha || (fecha >= inicio && fecha < fin)
      })
  }
}
