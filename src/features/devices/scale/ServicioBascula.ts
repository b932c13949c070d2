import { compareStructural, makeAutoObservable, observableRef, reaction } from 'mobx'
import { redondear3 } from '#data/database/valores'
import { ErrorSinEleccion } from '#platform/BluetoothLe'
import type { Linea } from '#platform/Linea'
import { plataforma } from '#platform/Plataforma'
import { buscar, buscarOpcional, obtener } from '#registry'
import { abrirBascula, destinoDe } from './abrirBascula'
import {
  type ConfigBascula,
  conBascula,
  escribirConfigBascula,
  leerConfigBascula,
  type TaraEnvase,
} from './ConfigBascula'
import { decodificarComando, LectorTramasPeso, type LecturaPeso } from './LectorTramasPeso'

declare module '#registry' {
  interface Servicios {
    ServicioBascula: ServicioBascula
  }
}

export type EstadoBascula = 'apagada' | 'conectando' | 'conectada' | 'sinSenal' | 'error'

const MS_SIN_SENAL = 3000
const MS_ENTRE_MIRADAS = 500
const MS_REINTENTO = 2000
const MS_REINTENTO_MAXIMO = 30_000
/** Less than that is an empty scale that isn't quite at zero. */
const KILOS_VACIA = 0.02

const MS_ENTRE_FALLAS = 10 * 60_000
let fallaContada = Number.NEGATIVE_INFINITY

/** Tells the maker how long it took; a scale that is switched off is tried again and again, and counts once in a while. */
async function abrirMidiendo(config: ConfigBascula): Promise<Linea> {
  const inicio = performance.now()
  const contar = (ok: boolean) =>
    buscarOpcional('ColaTelemetria')?.registrarRendimiento('conexion_hardware', performance.now() - inicio, {
      ok,
      dispositivo: 'bascula',
      transporte: config.tipo,
    })
  try {
    const linea = await abrirBascula(config)
    contar(true)
    return linea
  } catch (error) {
    if (inicio - fallaContada > MS_ENTRE_FALLAS) {
      fallaContada = inicio
      contar(false)
    }
    throw error
  }
}

/** The one link to the scale of this device. It follows the settings, and comes back by itself. */
export class ServicioBascula {
  estado: EstadoBascula = 'apagada'
  /** The newest one; none without a link, or while the scale is silent. */
  lectura: LecturaPeso | undefined
  /** Kilos of the container that what is weighed lies in. */
  tara = 0
  /** Why there is no link, or no weight. */
  mensaje = ''
  /** The browser has forgotten the scale: the user has to choose it again. */
  porElegir = false
  /** What lies there has been sold already. */
  cargaTomada = false

  config = leerConfigBascula(undefined)
  /** Which attempt counts: one that comes late changes nothing. */
  #intento = 0
  #linea: Linea | undefined
  #relojes: ReturnType<typeof setInterval>[] = []
  private reintento: ReturnType<typeof setTimeout> | undefined
  private espera = 0
  #ultimosDatos = 0
  #ultimoPeso = 0
  /** Ends when a scale has been let go of, by where it is. */
  #enUso = new Map<string, Promise<void>>()

  constructor() {
    makeAutoObservable(this, { lectura: observableRef, config: observableRef }, { autoBind: true })
  }

  /** What is weighed, without its container. */
  get pesoNeto(): number | undefined {
    return this.lectura && redondear3(this.lectura.pesoKg - this.tara)
  }

  /** What may be sold as it lies there: it has settled, and nobody has paid for it yet. */
  get pesoVendible(): number | undefined {
    const { lectura, pesoNeto = 0, cargaTomada } = this
    return lectura?.estable && !lectura.sobrecarga && !cargaTomada && pesoNeto > 0 ? pesoNeto : undefined
  }

  aplicarConfiguracion(config: ConfigBascula) {
    this.detener()
    this.config = config
    if (conBascula(config)) void this.conectar()
  }

  /** Back to what is stored, after something else was tried. */
  seguirAjustes() {
    const config = leerConfigBascula(buscar('PreferenciasApp').configBascula)
    const enPie = this.estado !== 'apagada' || !conBascula(config)
    if (!enPie || !compareStructural(config, this.config)) this.aplicarConfiguracion(config)
  }

  detener() {
    this.#intento += 1
    this.espera = 0
    this.soltarEnlace()
    // A loose cable alone changes nothing: the same bag still lies there.
    this.cargaTomada = false
    this.estado = 'apagada'
    this.mensaje = ''
    this.porElegir = false
  }

  /** False while nothing lies there quietly. */
  tarar(): boolean {
    const { lectura } = this
    if (!lectura?.estable || lectura.pesoKg <= 0 || lectura.pesoKg > 100) return false
    this.tara = redondear3(lectura.pesoKg)
    return true
  }

  fijarTara(envase: TaraEnvase) {
    this.tara = envase.kilos
  }

  quitarTara() {
    this.tara = 0
  }

  /** What lies there is sold; it counts again once it has been taken away. */
  tomarCarga() {
    this.cargaTomada = true
  }

  devolverCarga() {
    this.cargaTomada = false
  }

  /** The user points at the Bluetooth scale once more. */
  async volverAElegir() {
    const elegida = await plataforma().ble?.elegir([this.config.ble_servicio])
    if (!elegida) return
    const config = { ...this.config, dispositivo: elegida.id, nombre_dispositivo: elegida.nombre }
    const { configBascula } = buscar('PreferenciasApp')
    const guardada = leerConfigBascula(configBascula)
    // What is only being tried isn't stored.
    if (guardada.tipo === 'ble' && guardada.dispositivo === this.config.dispositivo)
      await buscar('PreferenciasApp').cambiar({ configBascula: escribirConfigBascula(config) })
    this.aplicarConfiguracion(config)
  }

  alCerrar() {
    this.detener()
  }

  private async conectar() {
    const { config } = this
    this.#intento += 1
    const intento = this.#intento
    const vigente = () => this.#intento === intento
    const destino = destinoDe(config)
    const libre = this.#enUso.get(destino)
    const uso = this.usar(config, vigente, libre)
    this.#enUso.set(destino, uso)
    await uso
    if (this.#enUso.get(destino) === uso) this.#enUso.delete(destino)
  }

  /** Ends when the scale has been let go of. */
  private async usar(config: ConfigBascula, vigente: () => boolean, libre?: Promise<void>) {
    this.estado = 'conectando'
    let linea: Linea | undefined
    try {
      await libre
      if (!vigente()) return
      linea = await abrirMidiendo(config)
      if (!vigente()) return
      this.alConectar(linea, config, vigente)
      await this.escuchar(linea, config, vigente)
    } catch (error) {
      if (vigente()) this.alFallar(error)
    } finally {
      await linea?.cerrar().catch(() => {})
    }
  }

  private alConectar(
    linea: Linea,
    { protocolo, comando, intervalo_peticion_ms }: ConfigBascula,
    vigente: () => boolean,
  ) {
    this.#linea = linea
    this.#ultimoPeso = Date.now()
    this.espera = 0
    this.estado = 'conectada'
    this.mensaje = ''
    this.porElegir = false
    const peticion = { torrey: 'P', pedirPeso: comando }[protocolo as string]
    if (peticion) {
      const bytes = decodificarComando(peticion)
      let enCamino = false
      // Over a slow link one question may take longer than the pause: a second one beside it would end the link.
      const sondear = async () => {
        if (enCamino) return
        enCamino = true
        try {
          await linea.escribir(bytes)
        } catch (error) {
          if (vigente()) this.alFallar(error)
        }
        enCamino = false
      }
      void sondear()
      this.#relojes.push(setInterval(sondear, intervalo_peticion_ms))
    }
    this.#relojes.push(setInterval(this.vigilar, MS_ENTRE_MIRADAS))
  }

  private async escuchar(linea: Linea, config: ConfigBascula, vigente: () => boolean) {
    const lector = new LectorTramasPeso(config)
    for (;;) {
      const bytes = await linea.recibir()
      if (!vigente()) return
      if (!bytes) throw new Error('La báscula cerró la conexión.')
      this.alRecibir(lector.leer(bytes).at(-1))
    }
  }

  private alRecibir(lectura: LecturaPeso | undefined) {
    this.#ultimosDatos = Date.now()
    if (!lectura) return
    this.#ultimoPeso = Date.now()
    this.estado = 'conectada'
    this.mensaje = ''
    // An empty tray that was taken off by its button may stay where it is.
    const vacia = [lectura.pesoKg, Math.abs(lectura.pesoKg - this.tara)].some(kilos => kilos < KILOS_VACIA)
    if (vacia && !lectura.sobrecarga) this.cargaTomada = false
    const { pesoKg, estable, sobrecarga } = this.lectura ?? {}
    // Fifty times a second it says the same.
    if (pesoKg !== lectura.pesoKg || estable !== lectura.estable || sobrecarga !== lectura.sobrecarga)
      this.lectura = lectura
  }

  /** A weight that isn't repeated no longer holds, whatever else the scale sends: it would be sold for good. */
  private vigilar() {
    const calla = (desde: number) => Date.now() - desde > MS_SIN_SENAL
    if (!calla(this.#ultimoPeso)) return
    this.estado = 'sinSenal'
    this.lectura = undefined
    this.mensaje = calla(this.#ultimosDatos)
      ? ''
      : 'Manda datos, pero ningún peso. Revisa su protocolo y sus baudios.'
  }

  private alFallar(error: unknown) {
    this.#intento += 1
    this.soltarEnlace()
    this.mensaje = (error as Error).message || 'Falló la báscula.'
    this.estado = 'error'
    this.porElegir = error instanceof ErrorSinEleccion
    if (this.porElegir) return
    this.espera = Math.min(this.espera * 2 || MS_REINTENTO, MS_REINTENTO_MAXIMO)
    this.reintento = setTimeout(() => void this.conectar(), this.espera)
  }

  private soltarEnlace() {
    clearTimeout(this.reintento)
    this.#relojes.splice(0).forEach(clearInterval)
    // Whoever listens to it lets go of it.
    void this.#linea?.cerrar().catch(() => {})
    this.#linea = undefined
    this.lectura = undefined
  }
}

/** The first one who asks connects it. From then on it follows the settings. */
export const obtenerServicioBascula = (): ServicioBascula =>
  obtener('ServicioBascula', () => {
    const servicio = new ServicioBascula()
    const preferencias = buscar('PreferenciasApp')
    reaction(() => preferencias.configBascula, servicio.seguirAjustes, { fireImmediately: true })
    return servicio
  })
