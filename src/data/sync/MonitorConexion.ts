import { makeAutoObservable, runInAction } from 'mobx'
import { esOtraPagina } from '#data/cloud/esOtraPagina'
import { urlBaseNube } from '#data/cloud/urls'
import type { RespuestaHttp } from '#platform/Http'
import { plataforma } from '#platform/Plataforma'
import type { Soltar } from '#platform/Sistema'
import { buscarOpcional } from '#registry'

declare module '#registry' {
  interface Servicios {
    MonitorConexion: MonitorConexion
  }
}

export type FaseSync = 'subiendo_cola' | 'subiendo_catalogo' | 'descargando' | 'mes_historico'

const MS_SONDEO = 6000
/** Until the next look: after a first failure, while all is well, while nobody answers. */
const ESPERAS = { duda: 2000, bien: 45_000, mal: 10_000 }

/** How this device stands with the cloud: whether it can be reached, and what is being exchanged with it. */
export class MonitorConexion {
  /** False while nobody is signed in: then everything is done on the device. */
  enLinea = false
  /** There is internet, but the cloud answers with errors, or something else in its place. */
  conFallas = false
  /** The first look is over. */
  revisada = false
  /** Its watch over the connection runs. */
  activo = false

  estado: 'idle' | 'sincronizando' | 'error' = 'idle'
  /** Of the last failure. */
  mensaje = ''
  fase: FaseSync | undefined
  hechos = 0
  total = 0
  /** So many milliseconds the cloud's clock is ahead of ours. */
  desfaseReloj = 0

  #fallos = 0
  #turno = 0
  #reloj: ReturnType<typeof setTimeout> | undefined
  #soltarRed: Soltar | undefined

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
  }

  /** Changes that the cloud has not taken yet. */
  get pendientes(): number {
    return buscarOpcional('ColaOutbox')?.pendientes ?? 0
  }

  /** Why nothing goes up or comes in, in words. */
  get sinNube(): string {
    return this.conFallas ? 'La nube no puede atender ahora' : 'Sin internet'
  }

  get fraccion(): number | undefined {
    return this.total > 0 ? Math.min(Math.max(this.hechos / this.total, 0), 1) : undefined
  }

  async iniciar(): Promise<void> {
    this.activo = true
    this.#soltarRed ??= plataforma().red.alCambiar(() => void this.comprobar())
    await this.comprobar()
  }

  detener() {
    this.#turno++
    clearTimeout(this.#reloj)
    this.#soltarRed?.()
    this.#soltarRed = undefined
    this.#fallos = 0
    this.activo = false
    this.revisada = false
    this.enLinea = false
    this.conFallas = false
  }

  /** Looks now. Of several looks at once only the latest counts. */
  async comprobar(): Promise<boolean> {
    if (!this.activo) return false
    const turno = ++this.#turno
    clearTimeout(this.#reloj)
    const hayRed = plataforma().red.tipos.some(tipo => tipo !== 'ninguna')
    const respuesta = hayRed ? await saludNube() : undefined
    const contesta = respuesta !== undefined && respuesta.estado < 500 && !esOtraPagina(respuesta)
    if (turno !== this.#turno) return this.enLinea
    const horaNube = new Date(respuesta?.encabezados.date ?? '').getTime()
    if (horaNube) this.desfaseReloj = horaNube - Date.now()
    runInAction(() => {
      // One look that fails may be chance.
      const tolerado = hayRed && !contesta && this.enLinea && this.#fallos === 0
      this.#fallos = contesta ? 0 : this.#fallos + 1
      this.enLinea = contesta || tolerado
      this.conFallas = respuesta !== undefined && !contesta
      this.revisada = true
    })
    const espera = !this.enLinea ? ESPERAS.mal : this.#fallos ? ESPERAS.duda : ESPERAS.bien
    // The tills of a shop lose the line in the same moment; they shouldn't all come back in the same one.
    this.#reloj = setTimeout(() => void this.comprobar(), espera * (0.75 + Math.random() / 2))
    return this.enLinea
  }

  iniciarSync() {
    this.estado = 'sincronizando'
    this.mensaje = ''
  }

  terminarSyncOk() {
    this.limpiarProgreso()
    this.estado = 'idle'
    this.mensaje = ''
  }

  fallarSync(mensaje: string) {
    this.limpiarProgreso()
    this.estado = 'error'
    this.mensaje = mensaje
    buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'Offline', mensaje })
  }

  reportarProgreso(fase: FaseSync, hechos = 0, total = 0) {
    Object.assign(this, { fase, hechos, total })
  }

  limpiarProgreso() {
    Object.assign(this, { fase: undefined, hechos: 0, total: 0 })
  }

  alCerrar() {
    this.detener()
  }
}

async function saludNube(): Promise<RespuestaHttp | undefined> {
  const limites = { conexion: MS_SONDEO, envio: MS_SONDEO, recepcion: MS_SONDEO }
  try {
    return await plataforma().http.pedir({ metodo: 'GET', url: `${urlBaseNube()}/salud`, limites })
  } catch {
    return undefined
  }
}

/** A time of this device's clock by the cloud's, once that has told its own: a till may live in tomorrow, or in another year. */
export const horaDeNube = (ms = Date.now()): number =>
  ms + (buscarOpcional('MonitorConexion')?.desfaseReloj ?? 0)

/** The cloud answers. */
export const hayConexion = () => buscarOpcional('MonitorConexion')?.enLinea === true
/** Not online, or not signed in: work on the device. */
export const sinConexion = () => !hayConexion()
