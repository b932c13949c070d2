import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { leerTexto } from '#data/database/valores'
import { plataforma } from '#platform/Plataforma'
import { buscar } from '#registry'
import {
  type CobroTerminal,
  estaPagado,
  etiquetaEstadoCobro,
  motivoDeCobro,
  tieneTerminacionValida,
} from '../CobroTerminal'
import { listoParaCobrar, nombreTerminal, type TerminalPoint, terminalesActivas } from '../ConfigMercadoPago'
import type { PedidoCobro } from './CobrosAbiertos'

type PasoCobro = 'cargando' | 'elegir' | 'enviando' | 'esperando' | 'terminacion' | 'terminado'

export interface CobroPedido extends Omit<PedidoCobro, 'terminalId'> {
  /** By a link instead of a terminal. */
  readonly conLink?: boolean
  /** One that was begun before: it goes on. */
  readonly anterior?: CobroTerminal
}

const CLAVE_ULTIMA = 'mp.ultimaTerminal'
const ENTRE_CONSULTAS = { terminal: 2500, link: 3000 }
const PACIENCIA = 300_000
const SIN_TERMINAL = 'Mercado Pago no está configurado o no hay terminales activas.'

/**
 * One charge, from the question which terminal to the answer of the customer's card. However its window goes away, what
 * was begun stays with `CobrosAbiertos`.
 */
export class CobroEnCurso {
  paso: PasoCobro = 'cargando'
  terminales: readonly TerminalPoint[] = []
  terminalElegida = ''
  cobro: CobroTerminal | undefined
  mensaje = ''
  cancelando = false
  /** It can't be cancelled now: whoever waits for the next customer may leave it for later. */
  sinRespuesta = false
  terminacion = ''
  errorTerminacion = ''
  #reloj: ReturnType<typeof setInterval> | undefined
  #consultando = false
  #desde = 0
  #cerrado = false

  constructor(
    readonly pedido: CobroPedido,
    private readonly salir: (cobro: CobroTerminal | null) => void,
  ) {
    makeAutoObservable<this, 'salir'>(
      this,
      { pedido: false, salir: false, terminales: observableRef, cobro: observableRef },
      { autoBind: true },
    )
  }

  /** Where the customer holds his card to. */
  get nombreTerminal(): string {
    const id = this.cobro?.terminalId || this.terminalElegida
    const terminal = this.terminales.find(({ terminalId }) => terminalId === id)
    return terminal ? nombreTerminal(terminal) : (this.cobro?.aliasTerminal ?? 'la terminal')
  }

  /** It was asked for, and nobody answered: the terminal may be waiting for the card. */
  get sinSaber(): boolean {
    return !this.cobro && buscar('CobrosAbiertos').sinContestar(this.pedido.ticket)
  }

  /** Who has no terminal gets none by asking again. */
  get puedeReintentar(): boolean {
    return this.mensaje !== SIN_TERMINAL
  }

  async iniciar(): Promise<void> {
    this.#cerrado = false
    const { anterior, conLink } = this.pedido
    if (this.cobro) return this.recibir(this.cobro)
    if (anterior) return this.recibir(anterior)
    if (conLink) return this.enviar()
    this.paso = 'cargando'
    await this.intentar(async () => {
      const config = await buscar('ServicioMercadoPago').leerConfig()
      if (this.#cerrado) return
      if (!config || !listoParaCobrar(config)) return this.acabar(SIN_TERMINAL)
      const terminales = terminalesActivas(config)
      const ultima = leerTexto(plataforma().preferencias.leer(CLAVE_ULTIMA))
      const elegida = terminales.find(({ terminalId }) => terminalId === ultima) ?? terminales[0]!
      runInAction(() => {
        this.terminales = terminales
        this.terminalElegida = elegida.terminalId
        this.paso = 'elegir'
      })
      if (terminales.length === 1) await this.enviar()
    })
  }

  elegirTerminal(terminalId: string) {
    this.terminalElegida = terminalId
  }

  async enviar(): Promise<void> {
    const { conLink, ticket, origen, monto, efectivo } = this.pedido
    this.paso = 'enviando'
    this.mensaje = ''
    this.sinRespuesta = false
    this.cobro = undefined
    const terminalId = conLink ? undefined : this.terminalElegida
    await this.intentar(async () => {
      if (terminalId) await plataforma().preferencias.guardar(CLAVE_ULTIMA, terminalId)
      this.recibir(await buscar('CobrosAbiertos').cobrar({ ticket, origen, monto, efectivo, terminalId }))
    })
  }

  /** Where several terminals can be chosen, another one may do better. */
  reintentar(): Promise<void> | void {
    if (this.pedido.conLink || this.terminales.length === 1) return this.enviar()
    if (!this.terminales.length) return this.iniciar()
    this.paso = 'elegir'
    this.mensaje = ''
  }

  private async intentar(accion: () => Promise<unknown>) {
    try {
      await accion()
    } catch (error) {
      this.acabar(mensajeDeError(error))
    }
  }

  private recibir(cobro: CobroTerminal) {
    if (this.#cerrado) return
    this.cobro = cobro
    if (cobro.estado === 'PENDIENTE') return this.esperar()
    this.parar()
    if (!estaPagado(cobro)) {
      const motivo = motivoDeCobro(cobro)
      const estado = etiquetaEstadoCobro(cobro.estado).toLowerCase()
      return this.acabar(`Pago ${estado}${motivo ? ` (${motivo})` : ''}`)
    }
    if (this.pedido.conLink || tieneTerminacionValida(cobro)) this.terminar(cobro)
    else this.paso = 'terminacion'
  }

  private esperar() {
    this.paso = 'esperando'
    if (this.#reloj) return
    this.#desde = Date.now()
    const cada = ENTRE_CONSULTAS[this.pedido.conLink ? 'link' : 'terminal']
    this.#reloj = setInterval(() => void this.consultar(), cada)
  }

  async consultar(): Promise<void> {
    if (!this.cobro || this.#consultando || this.cancelando) return
    this.#consultando = true
    try {
      const cobro = await buscar('CobrosAbiertos').seguir(this.cobro, this.pedido.conLink)
      // It may have been cancelled meanwhile, and that answer is the newer one.
      if (this.cancelando || this.paso !== 'esperando') return
      runInAction(() => {
        this.mensaje = ''
      })
      this.recibir(cobro)
    } catch (error) {
      runInAction(() => {
        this.mensaje = mensajeDeError(error)
      })
    } finally {
      this.#consultando = false
    }
    const vencido = !this.pedido.conLink && Date.now() - this.#desde > PACIENCIA
    if (this.paso === 'esperando' && vencido)
      await this.cancelar('Se agotó el tiempo de espera; el cobro se canceló en la terminal.')
  }

  /** The customer may be quicker: then he has paid, and the sale goes on. */
  async cancelar(hecho = 'Cobro cancelado.'): Promise<void> {
    const { cobro } = this
    if (!cobro) return this.terminar()
    if (this.cancelando) return
    this.cancelando = true
    try {
      const ahora = await buscar('CobrosAbiertos').cancelar(cobro)
      if (this.#cerrado) return
      const sigue = ahora.estado === 'PENDIENTE'
      // The terminal may hold on to it until somebody presses its own key.
      runInAction(() => {
        this.sinRespuesta = sigue
      })
      if (estaPagado(ahora) || sigue) this.recibir(ahora)
      else if (this.pedido.conLink) this.terminar()
      else this.acabar(hecho)
    } catch (error) {
      runInAction(() => {
        this.mensaje = `No se pudo cancelar: ${mensajeDeError(error)}`
        this.sinRespuesta = true
      })
    } finally {
      runInAction(() => {
        this.cancelando = false
      })
    }
  }

  escribirTerminacion(texto: string) {
    this.terminacion = texto
    this.errorTerminacion = ''
  }

  /** Of the voucher that the terminal printed. */
  async confirmarTerminacion(): Promise<void> {
    const last4 = this.terminacion.trim()
    if (!tieneTerminacionValida({ last4 })) {
      this.errorTerminacion = 'Captura los 4 dígitos del voucher'
      return
    }
    const cobro = { ...this.cobro!, last4 }
    // Whoever comes back to it after a power cut isn't asked again.
    await buscar('CobrosAbiertos')
      .anotar(cobro)
      .catch(() => {})
    this.terminar(cobro)
  }

  private acabar(mensaje: string) {
    this.parar()
    if (this.#cerrado) return
    this.paso = 'terminado'
    this.mensaje = mensaje
  }

  private terminar(cobro: CobroTerminal | null = null) {
    if (this.#cerrado) return
    this.alCerrar()
    this.salir(cobro)
  }

  private parar() {
    clearInterval(this.#reloj)
    this.#reloj = undefined
  }

  /** What comes in from now on changes nothing here. */
  alCerrar() {
    this.#cerrado = true
    this.parar()
  }
}
