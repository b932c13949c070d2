/*
 * Looks for new versions through the platform's port, keeps what the port reports in observable
 * state, and installs a complete one at a quiet moment or on request. iniciarControlador
 * subscribes and sets the timers, and alCerrar undoes both. A look itself returns nothing: a find
 * arrives through the alHallar listener, which fills nueva, and the getters derive every stage
 * from that one field.
 */
import { makeAutoObservable, observable, runInAction, when } from 'mobx'
import { enCalma, ventaAbierta } from '#nav/enCalma'
import { navegador } from '#nav/routes/navegador'
import type { Actualizaciones, EdicionNueva } from '#platform/Actualizaciones'
import { plataforma } from '#platform/Plataforma'
import type { VersionApp } from '#platform/Sistema'
import { buscarOpcional } from '#registry'
import { mostrarAviso } from '#ui/dialogs/avisos'

/**
 * Adds this service's name to the registry's types.
 */
declare module '#registry' {
  interface Servicios {
    ServicioActualizaciones: ServicioActualizaciones
  }
}

/** Whoever shows it is on screen before it runs. */
export const enMarcha = observable.box<ServicioActualizaciones | undefined>(undefined, { deep: false })

const TITULO = 'Actualización'
const MS_ENTRE_BUSQUEDAS = 15 * 60_000
const MS_VIGENTE = 60_000
/**
 * How often the service checks whether a ready version may start, so it starts within about five
 * seconds of things being quiet.
 */
const MS_ENTRE_MIRADAS = 5000
/** Pages on which nobody has typed anything yet. */
const PAGINAS_DE_PASO = ['/', '/crear-venta', '/auth-usuarios']

/**
 * Version 2.0.0 with build 7 gives "2.0.0-b7".
 */
const nombreVersion = ({ version, compilacion }: VersionApp) => `${version}-b${compilacion}`

/** Nothing on screen or behind it is half done. */
const sePuedeCambiar = () =>
  enCalma() &&
  !navegador.apartadas.length &&
  navegador.tope?.esPagina === true &&
  PAGINAS_DE_PASO.includes(navegador.tope.nombre)

/** Fetches new versions of the program, and starts them between two sales, never in the middle of one. */
export class ServicioActualizaciones {
  buscando = false
  /** Why the last look or the last fetch failed. */
  falla = ''
  nueva: EdicionNueva | undefined
  /**
   * When the last look ended, on the clock of performance.now(). Minus infinity makes the very
   * first look count as overdue.
   */
  #ultima = Number.NEGATIVE_INFINITY
  readonly #relojes: ReturnType<typeof setInterval>[] = []
  readonly #soltar: (() => void)[] = []

  constructor(private readonly puerto: Actualizaciones) {
    // autoBind matters: the methods are handed bare to setInterval and to buttons. The port is
    // left out of what is observed.
    makeAutoObservable<this, 'puerto'>(this, { puerto: false }, { autoBind: true })
  }

  get versionInstalada() {
    return nombreVersion(plataforma().sistema.version)
  }

  get versionRemota() {
    return this.nueva?.version ? nombreVersion(this.nueva.version) : undefined
  }

  get hayActualizacion() {
    return this.nueva !== undefined
  }

  /**
   * Exactly 1 means that it is all here; 0.99 is still a download.
   */
  get listo() {
    return this.nueva?.avance === 1
  }

  get descargando() {
    return this.hayActualizacion && !this.listo && !this.nueva?.fallida
  }

  iniciarControlador() {
    // From here on the notice on screen can find the service.
    enMarcha.set(this)
    const { vida } = plataforma()
    this.#soltar.push(
      this.puerto.alHallar(nueva =>
        runInAction(() => {
          this.nueva = nueva
        }),
      ),
      vida.alCambiar(estado => {
        // Timers may have stood still while the app was in the background, so coming back counts
        // as a reason to look.
        if (estado === 'resumed') void this.buscarActualizacion()
      }),
    )
    // The first timer calls without an argument, hence unforced. The second installs without
    // asking, but only where sePuedeCambiar finds nothing half done.
    this.#relojes.push(
      setInterval(this.buscarActualizacion, MS_ENTRE_BUSQUEDAS),
      setInterval(() => {
        if (this.listo && sePuedeCambiar()) void this.puerto.instalar()
      }, MS_ENTRE_MIRADAS),
    )
    void this.buscarActualizacion()
  }

  alCerrar() {
    // splice empties the list as it hands it over, so closing twice does no harm and a later start
    // begins with empty lists.
    for (const reloj of this.#relojes.splice(0)) clearInterval(reloj)
    for (const soltar of this.#soltar.splice(0)) soltar()
  }

  /** Several looks in one minute are one. */
  async buscarActualizacion(forzar: unknown = false): Promise<void> {
    // Whoever forces a look while one is running waits for that one to end instead of starting a
    // second. Only the value true forces; any other argument a caller happens to pass doesn't.
    if (this.buscando && forzar === true) return when(() => !this.buscando)
    // An unforced look is dropped while another runs, or within 60 seconds of the end of the last:
    // one that ended 20 seconds ago blocks it, one 61 seconds ago doesn't.
    if (this.buscando || (forzar !== true && performance.now() - this.#ultima < MS_VIGENTE)) return
    this.buscando = true
    try {
      await this.puerto.buscar()
      runInAction(() => {
        this.falla = ''
      })
    } catch (error) {
      // The error goes no further than this: callers learn of it through falla, and the console,
      // where there is one, gets the trace.
      runInAction(() => {
        this.falla = 'No se pudo consultar actualización'
      })
      buscarOpcional('ConsolaSistema')?.logWarn({ fuente: TITULO, mensaje: this.falla, traza: error })
    } finally {
      // Runs after a failure too, so a failed look also starts the minute, and those who wait for
      // buscando are let go.
      runInAction(() => {
        this.buscando = false
        this.#ultima = performance.now()
      })
    }
  }

  /** The user asks for it: what is ready starts now, unless a sale is open. */
  async actualizarAhora(): Promise<void> {
    if (!this.listo) {
      await this.buscarActualizacion(true)
      // Speaks up only where nothing was found; a find shows in the notice by itself. falla is
      // empty after a good look, which leaves the text that all is up to date.
      if (!this.hayActualizacion) mostrarAviso(TITULO, this.falla || 'Ya tienes la última versión')
    } else if (ventaAbierta()) {
      // Nothing needs to be remembered here: the timer installs it once the sale is over and a
      // page of passage is on top.
      mostrarAviso(TITULO, 'Hay una venta abierta. La versión nueva empieza en cuanto termines.')
    } else await this.puerto.instalar()
  }
}
