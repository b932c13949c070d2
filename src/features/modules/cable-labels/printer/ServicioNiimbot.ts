/*
 * Keeps the connection to one label printer together with what is known of it, and prints over it.
 * Connecting closes the earlier link, opens a new one, remembers the printer and then asks for its
 * state. Questions and print jobs take turns on the link, so their packets don't mix. Every path
 * that ends a link goes through alPerder, which empties the shared state at once.
 */
import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { leerTexto } from '#data/database/valores'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { ErrorSinEleccion, ErrorSinServicio } from '#platform/BluetoothLe'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, obtener } from '#registry'
import { EnlaceNiimbot } from './EnlaceNiimbot'
import { imprimirFilas, type Trabajo } from './imprimirFilas'
import { type ChipRollo, leerChip } from './leerChip'
import { deDosBytes } from './paquetes'

/**
 * Tells the registry's types which service stands behind this name.
 */
declare module '#registry' {
  interface Servicios {
    ServicioNiimbot: ServicioNiimbot
  }
}

export interface ImpresoraNiimbot {
  readonly id: string
  readonly nombre: string
}

const SERVICIO = 'e7810a71-73ae-499d-8c15-faa9aef0c3f2'
const CARACTERISTICA = 'bef8d6c9-9c21-4c9e-b632-bd58c1009f9f'
/** How the names of such printers begin; some say them in small letters. */
const NOMBRES = ['D1', 'B1', 'B2', 'B3', 'K3', 'H1'].flatMap(inicio => [inicio, inicio.toLowerCase()])

/**
 * The id decides whether a last printer is known; the name is for showing it.
 */
const CLAVE_ID = 'niimbot_ultima_id'
const CLAVE_NOMBRE = 'niimbot_ultima_nombre'

/**
 * Takes the subject first and gives back a handler, ready for a catch.
 */
const anotar = (que: string) => (traza: unknown) =>
  buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'Niimbot', mensaje: `${que}: ${traza}`, traza })

/** The one link to the label printer. It outlives the page that opened it, and ends when its module is switched off. */
export class ServicioNiimbot {
  impresora: ImpresoraNiimbot | undefined
  conectando = false
  imprimiendo = false
  /** In per cent. */
  bateria: number | undefined
  version = ''
  chip: ChipRollo | undefined
  /**
   * MobX doesn't see a private # field, so the pages watch impresora, which is set and cleared
   * together with it.
   */
  #enlace: EnlaceNiimbot | undefined

  constructor() {
    // Printer and chip are replaced whole, so their reference is all that needs watching. Ultima
    // is left out because MobX can't tell when preferences change, and a computed value could go
    // stale. Bound methods can be handed to buttons as they are.
    makeAutoObservable(
      this,
      { impresora: observableRef, chip: observableRef, ultima: false },
      { autoBind: true },
    )
    // Runs when the answer changes, not at the start.
    reaction(
      () => moduloEnUso('etiquetas_cable'),
      enUso => enUso || void this.desconectar(),
    )
  }

  /** The last one that was connected here. */
  get ultima(): ImpresoraNiimbot | undefined {
    const { preferencias } = plataforma()
    const id = leerTexto(preferencias.leer(CLAVE_ID))
    return id ? { id, nombre: leerTexto(preferencias.leer(CLAVE_NOMBRE)) || 'Niimbot' } : undefined
  }

  /** The user points at one of those near by. Nothing when he went back. */
  async elegir(): Promise<ImpresoraNiimbot | undefined> {
    const { ble } = plataforma()
    if (!ble) throw new Error('Este equipo no tiene Bluetooth LE.')
    return ble.elegir([SERVICIO], NOMBRES)
  }

  async conectar(impresora: ImpresoraNiimbot): Promise<void> {
    // A second call during an attempt returns at once and does not wait for the first.
    if (this.conectando) return
    this.conectando = true
    try {
      await this.desconectar()
      const { ble, preferencias } = plataforma()
      if (!ble) throw new Error('Este equipo no tiene Bluetooth LE.')
      const canal = { servicio: SERVICIO, caracteristica: CARACTERISTICA, entero: true } as const
      const enlace = new EnlaceNiimbot(await ble.conectar(impresora.id, canal))
      // Has to come before actualizar, which works on the link that is set here.
      this.alConectar(enlace, impresora)
      await preferencias.guardar(CLAVE_ID, impresora.id)
      await preferencias.guardar(CLAVE_NOMBRE, impresora.nombre)
      // An error or a silence of two seconds here doesn't stop the connection.
      await enlace.preguntar(0xc1, [1], { ms: 2000 }).catch(() => {})
      await this.actualizar()
    } catch (error) {
      // Passed on as it is, since callers recognise it by its class.
      if (error instanceof ErrorSinEleccion) throw error
      if (error instanceof ErrorSinServicio)
        throw new Error(`${impresora.nombre} no parece una impresora Niimbot compatible.`, { cause: error })
      const porque = (error as Error).message
      const falla = `No se pudo conectar con ${impresora.nombre}`
      // Mostly it is off, and nobody knows more than that.
      const mensaje = porque.startsWith(falla) ? `${falla}. Enciéndela y acércala.` : `${falla}: ${porque}`
      throw new Error(mensaje, { cause: error })
    } finally {
      // After an await the code is outside the action, so the change needs one of its own.
      runInAction(() => {
        this.conectando = false
      })
    }
  }

  /** Comes back to the last one unasked, where it is on and the browser still knows it. */
  async reconectar(): Promise<void> {
    const { ultima, impresora } = this
    if (!ultima || impresora || !plataforma().ble) return
    try {
      await this.conectar(ultima)
    } catch (error) {
      if (!(error instanceof ErrorSinEleccion)) anotar('reconexión')(error)
    }
  }

  private alConectar(enlace: EnlaceNiimbot, impresora: ImpresoraNiimbot) {
    this.#enlace = enlace
    this.impresora = impresora
    // Covers a printer that goes away by itself, as when it is switched off.
    void enlace.fin.then(() => this.alPerder(enlace))
  }

  private alPerder(enlace: EnlaceNiimbot) {
    // An old link may end after a new one was set; its end must not wipe the state of the new one.
    if (this.#enlace !== enlace) return
    this.#enlace = undefined
    this.impresora = undefined
    this.bateria = undefined
    this.version = ''
    this.chip = undefined
  }

  async desconectar(): Promise<void> {
    const enlace = this.#enlace
    if (!enlace) return
    // The state is cleared before closing, so the pages needn't wait, and the end of the link then
    // finds nothing left to do.
    this.alPerder(enlace)
    await enlace.cerrar().catch(() => {})
  }

  alCerrar() {
    void this.desconectar()
  }

  /** Battery, version, and what the roll says. What the printer doesn't tell stays unknown. */
  async actualizar(): Promise<void> {
    const enlace = this.#enlace
    // The three questions share one turn, so no print job gets in between. A failed battery or
    // version is noted and the next question still goes out.
    await enlace?.enTurno(async () => {
      await this.leerBateria(enlace).catch(anotar('batería'))
      await this.leerVersion(enlace).catch(anotar('versión'))
      await this.leerRollo(enlace)
    })
  }

  private async leerBateria(enlace: EnlaceNiimbot) {
    const [nivel] = await enlace.preguntar(0x40, [10], { respuesta: 0x4a })
    runInAction(() => {
      // Some count in quarters.
      this.bateria = nivel !== undefined && nivel <= 4 ? nivel * 25 : nivel
    })
  }

  private async leerVersion(enlace: EnlaceNiimbot) {
    const version = await enlace.preguntar(0x40, [9], { respuesta: 0x49 })
    if (version.length < 2) return
    runInAction(() => {
      // Two bytes that make 512 are shown as "5.12".
      this.version = (deDosBytes(version[0], version[1]) / 100).toFixed(2)
    })
  }

  private async leerRollo(enlace: EnlaceNiimbot) {
    // Stays undefined when reading fails, so the data of an earlier roll doesn't linger.
    let chip: ChipRollo | undefined
    try {
      chip = leerChip(await enlace.preguntar(0x1a))
    } catch (error) {
      anotar('chip del rollo')(error)
    }
    runInAction(() => {
      // The printer may have been changed while the answer was on its way.
      if (this.#enlace === enlace) this.chip = chip
    })
  }

  /** One job after the other. */
  async imprimir(trabajo: Trabajo): Promise<void> {
    // The job keeps the link it began with, even if it has to wait for its turn.
    const enlace = this.#enlace
    if (!enlace) throw new Error('Conecta la impresora Niimbot primero.')
    await enlace.enTurno(async () => {
      runInAction(() => {
        // Set inside the turn, so a job that is still waiting doesn't count as printing.
        this.imprimiendo = true
      })
      try {
        // If this fails, the roll is still read again before the error reaches the caller. That
        // reading must be leerRollo and not actualizar, which would wait for a turn that can't
        // come until this one ends.
        await imprimirFilas(enlace, trabajo)
      } finally {
        runInAction(() => {
          this.imprimiendo = false
        })
        // Fewer labels are left on it.
        await this.leerRollo(enlace)
      }
    })
  }
}

/**
 * The name has to be the one declared in Servicios above.
 */
export const obtenerNiimbot = (): ServicioNiimbot => obtener('ServicioNiimbot', () => new ServicioNiimbot())
