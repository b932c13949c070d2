import { makeAutoObservable, observableRef, runInAction, when } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { buscarOpcional, obtener } from '#registry'
import { avisarHecho, avisos, mostrarBannerAviso } from '#ui/dialogs/avisos'
import type { EnlaceImpresora } from './EnlaceImpresora'
import { type Bloque, secuenciaCancelacion } from './escpos'

declare module '#registry' {
  interface Servicios {
    ColaImpresion: ColaImpresion
  }
}

type EstadoTrabajoImpresion = 'enCola' | 'imprimiendo' | 'terminado' | 'cancelado' | 'error'

interface Destino {
  /** In words. */
  destino: string
  enlace: EnlaceImpresora
}

/** What the user reads of a job that prints nothing. */
export interface TextosTrabajo {
  falla: string
  hecho: string
}

interface DatosTrabajo extends Destino {
  titulo: string
  textos?: TextosTrabajo
  bloques: readonly Bloque[]
  /** Where it would go now: what failed is often the address, and mended before it is tried again. */
  destinoActual?: () => Destino | undefined
  /** Labels, a block for each article: a long job that nobody waits for. Its own page shows how far it is. */
  porArticulo?: boolean
  /** Sent when it is stopped halfway; an empty one sends nothing. */
  alCancelar?: Bloque
}

export class TrabajoImpresion {
  estado: EstadoTrabajoImpresion = 'enCola'
  enviados = 0
  cancelacionPedida = false
  mensajeError = ''

  constructor(public datos: DatosTrabajo) {
    makeAutoObservable(this, { datos: observableRef })
  }

  get activo() {
    return this.estado === 'enCola' || this.estado === 'imprimiendo'
  }

  /** From 0 to 1. */
  get progreso() {
    const { length } = this.datos.bloques
    return length ? this.enviados / length : 1
  }

  /** Some of its labels came out before it failed or was stopped: it can go on after them. Half a ticket is none. */
  get aMedias(): boolean {
    const { porArticulo = false, bloques } = this.datos
    return porArticulo && !this.activo && this.enviados > 0 && this.enviados < bloques.length
  }

  /** How far that was, and why: "3 de 7 artículos: …" */
  get parada(): string {
    const avance = `${this.enviados} de ${this.datos.bloques.length} artículos`
    return this.mensajeError ? `${avance}: ${this.mensajeError}` : avance
  }

  /** What the button says that prints what is missing; none where nothing is. */
  get reintento(): string | undefined {
    if (this.aMedias) return 'Seguir'
    return this.estado === 'error' ? 'Reintentar' : undefined
  }

  /** False where there is nothing to print again, or somebody has asked for it already. */
  empezarOtraVez(): boolean {
    if (!this.reintento) return false
    this.datos = { ...this.datos, ...this.datos.destinoActual?.() }
    if (!this.aMedias) this.enviados = 0
    this.cancelacionPedida = false
    this.mensajeError = ''
    this.estado = 'enCola'
    return true
  }
}

const equipoDe = ({ datos }: TrabajoImpresion) => datos.enlace.equipo

const TERMINADOS = 15
/** A printer that was pulled out is looked for this often, and for this long. */
const MS_BUSCAR = 5000
const MS_DEJAR_DE_BUSCAR = 30 * 60_000
const esperar = (ms: number) => new Promise(seguir => setTimeout(seguir, ms))

function mensajeFalla({ datos, mensajeError, aMedias, parada }: TrabajoImpresion) {
  return aMedias
    ? `La impresión de ${datos.titulo} se detuvo en ${parada}`
    : `${datos.textos?.falla ?? `No se pudo imprimir ${datos.titulo}`}: ${mensajeError}`
}

function avisarFalla(trabajo: TrabajoImpresion) {
  const mensaje = mensajeFalla(trabajo)
  buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Impresión', mensaje })
  // No dialog: it would take what the scanner reads for the next sale.
  mostrarBannerAviso({
    titulo: 'Impresión',
    mensaje,
    tono: 'error',
    segundos: 12,
    // Labels fail while somebody sells, and the notice of his sale comes over it. Tickets would pile up.
    insiste: trabajo.datos.porArticulo,
    accion: { etiqueta: trabajo.reintento ?? '', alPresionar: () => colaImpresion().reintentar(trabajo) },
  })
}

const iguales = (unos: readonly Bloque[], otros: readonly Bloque[]): boolean =>
  unos.length === otros.length &&
  unos.every((uno, i) => uno.length === otros[i]!.length && uno.every((byte, n) => byte === otros[i]![n]))

/** What one printer is busy with. */
export interface ColaDeEquipo {
  readonly equipo: string
  readonly actual: TrabajoImpresion | undefined
  readonly enEspera: number
  /** Somebody waits for one of them, as for a ticket; labels come out by the hundred. */
  readonly urge: boolean
}

/**
 * Everything that goes to a printer over a link of ours. Each printer takes one job after the other, and none waits for
 * another printer: a ticket comes out while thousands of labels do. A failed job never stops the next.
 */
export class ColaImpresion {
  /** Oldest first, with the last ones that ended. */
  trabajos: readonly TrabajoImpresion[] = []
  readonly #ocupados = new Set<string>()

  constructor(private readonly alFallar: (trabajo: TrabajoImpresion) => void = avisarFalla) {
    makeAutoObservable<this, 'alFallar'>(
      this,
      { trabajos: observableRef, alFallar: false },
      { autoBind: true },
    )
  }

  get activos(): readonly TrabajoImpresion[] {
    return this.trabajos.filter(trabajo => trabajo.activo)
  }

  /** The labels that are being printed. */
  get etiquetas(): TrabajoImpresion | undefined {
    return this.activos.find(({ datos }) => datos.porArticulo)
  }

  get ultimasEtiquetas(): TrabajoImpresion | undefined {
    return this.trabajos.findLast(({ datos }) => datos.porArticulo)
  }

  /** The printers that have something to do. */
  get colas(): readonly ColaDeEquipo[] {
    return [...new Set(this.activos.map(equipoDe))].map(equipo => {
      const suyos = this.activos.filter(trabajo => equipoDe(trabajo) === equipo)
      const actual = suyos.find(({ estado }) => estado === 'imprimiendo')
      return {
        equipo,
        actual,
        enEspera: suyos.length - (actual ? 1 : 0),
        urge: suyos.some(({ datos }) => !datos.porArticulo),
      }
    })
  }

  encolar(datos: DatosTrabajo): TrabajoImpresion {
    const trabajo = new TrabajoImpresion(datos)
    if (datos.porArticulo) this.olvidarFallidas(datos.bloques)
    else this.callarFallidas(datos.titulo)
    this.agregar(trabajo)
    return trabajo
  }

  /** What is asked for once more tells by itself how it went: the old failure would speak against what has just come out. */
  private callarFallidas(titulo: string) {
    for (const trabajo of this.trabajos)
      if (trabajo.estado === 'error' && trabajo.datos.titulo === titulo) avisos.retirar(mensajeFalla(trabajo))
  }

  /** Whoever switches the printer on and asks for his labels anew would get them twice: the old job comes back by itself. */
  private olvidarFallidas(bloques: readonly Bloque[]) {
    const sobran = this.trabajos.filter(
      ({ datos, estado, enviados }) =>
        datos.porArticulo && estado === 'error' && enviados === 0 && iguales(datos.bloques, bloques),
    )
    for (const trabajo of sobran) avisos.retirar(mensajeFalla(trabajo))
    this.trabajos = this.trabajos.filter(trabajo => !sobran.includes(trabajo))
  }

  private agregar(trabajo: TrabajoImpresion) {
    const terminados = this.trabajos.filter(otro => !otro.activo)
    const sobran = new Set(terminados.slice(0, -TERMINADOS))
    this.trabajos = [...this.trabajos.filter(otro => otro !== trabajo && !sobran.has(otro)), trabajo]
    void this.procesar(equipoDe(trabajo))
  }

  /** Whoever asked for it first may be gone: that it came out is told here. */
  async reintentar(trabajo: TrabajoImpresion): Promise<void> {
    avisos.retirar(mensajeFalla(trabajo))
    try {
      if (!trabajo.empezarOtraVez()) return
    } catch (error) {
      return this.fallar(trabajo, error)
    }
    this.agregar(trabajo)
    await when(() => !trabajo.activo)
    const { textos, titulo } = trabajo.datos
    if (trabajo.estado === 'terminado') avisarHecho(textos?.hecho ?? `Ya se imprimió: ${titulo}`, 'Impresión')
  }

  cancelar(trabajo: TrabajoImpresion) {
    if (trabajo.estado === 'enCola') trabajo.estado = 'cancelado'
    else if (trabajo.estado === 'imprimiendo') trabajo.cancelacionPedida = true
  }

  /** Of one printer, or of all. */
  cancelarTodo(equipo?: string) {
    for (const trabajo of this.trabajos)
      if (equipo === undefined || equipoDe(trabajo) === equipo) this.cancelar(trabajo)
  }

  limpiarTerminados() {
    this.trabajos = this.activos
  }

  private async procesar(equipo: string) {
    if (this.#ocupados.has(equipo)) return
    this.#ocupados.add(equipo)
    for (;;) {
      const trabajo = this.trabajos.find(otro => otro.estado === 'enCola' && equipoDe(otro) === equipo)
      if (!trabajo) break
      await this.imprimir(trabajo)
    }
    this.#ocupados.delete(equipo)
  }

  private async imprimir(trabajo: TrabajoImpresion) {
    const { enlace } = trabajo.datos
    runInAction(() => {
      trabajo.estado = 'imprimiendo'
    })
    try {
      await enlace.conectar()
      try {
        await this.enviar(trabajo)
      } catch (error) {
        await enlace.cerrar().catch(() => {})
        throw error
      }
      await enlace.cerrar()
      runInAction(() => {
        trabajo.estado = trabajo.cancelacionPedida ? 'cancelado' : 'terminado'
      })
    } catch (error) {
      this.fallar(trabajo, error)
    }
  }

  private fallar(trabajo: TrabajoImpresion, error: unknown) {
    trabajo.mensajeError = mensajeDeError(error, 'La impresora no respondió.')
    trabajo.estado = 'error'
    this.alFallar(trabajo)
    // Nobody stands by labels. A ticket that came out after its customer has left would only confuse the next one.
    if (trabajo.datos.porArticulo) void this.seguirAlVolver(trabajo)
  }

  /** Goes on once the printer answers again. One that answers all the time lacks something else, as paper. */
  private async seguirAlVolver(trabajo: TrabajoImpresion) {
    const { enlace } = trabajo.datos
    let seFue = false
    for (let ms = 0; ms < MS_DEJAR_DE_BUSCAR; ms += MS_BUSCAR) {
      await esperar(MS_BUSCAR)
      if (trabajo.estado !== 'error' || !this.trabajos.includes(trabajo)) return
      // Who is printing there finds out by himself.
      if (this.#ocupados.has(enlace.equipo)) continue
      this.#ocupados.add(enlace.equipo)
      const responde = await enlace
        .conectar()
        .then(() => enlace.cerrar())
        .then(
          () => true,
          () => false,
        )
      this.#ocupados.delete(enlace.equipo)
      if (responde && seFue) return this.reintentar(trabajo)
      void this.procesar(enlace.equipo)
      if (responde) return
      seFue = true
    }
  }

  private async enviar(trabajo: TrabajoImpresion) {
    const { bloques, enlace, alCancelar = secuenciaCancelacion } = trabajo.datos
    for (const bloque of bloques.slice(trabajo.enviados)) {
      if (trabajo.cancelacionPedida) break
      await enlace.escribir(bloque)
      runInAction(() => {
        trabajo.enviados++
      })
    }
    if (trabajo.cancelacionPedida && alCancelar.length) await enlace.escribir(alCancelar)
  }
}

export const colaImpresion = (): ColaImpresion => obtener('ColaImpresion', () => new ColaImpresion())
