import { makeAutoObservable, observableShallow, runInAction } from 'mobx'
import { urlBaseNube } from '#data/cloud/urls'
import { ILEGIBLE } from '#data/secure/colaSegura'
import { trasDibujo } from '#nav/routes/trasDibujo'
import { plataforma } from '#platform/Plataforma'
import {
  type AppConsoleEntry,
  type AppConsoleLevel,
  entradaAJson,
  formatEntry,
  leerEntradas,
} from './AppConsoleEntry'
import { enmascararSecretos } from './enmascarar'
import type { Fallo } from './reporteErrores'

declare module '#registry' {
  interface Servicios {
    ConsolaSistema: ConsolaSistema
  }
}

interface Anotacion {
  /** Short name of the part that tells it: "SyncOutbox", "Impresion". */
  fuente: string
  mensaje: string
  /** A caught failure, or the text of its trace. */
  traza?: unknown
}

const CLAVE = 'app_console_fallos_v1'
const MAXIMO = 600
const ESPERA_GUARDADO_MS = 400

interface DatosDeVista {
  donde?: string
  /** As React tells it: for what has no trace of its own. */
  componentStack?: string | null
}

const textoTraza = (traza: unknown) =>
  (traza instanceof Error ? (traza.stack ?? String(traza)) : String(traza ?? '')).trim()

/** The browser's way of saying that a view measured itself twice; nothing is wrong. */
const INOFENSIVO = /^ResizeObserver loop/

/** The one log of the program: the newest 600 entries; warnings and errors stay for the next run. */
export class ConsolaSistema {
  entries: readonly AppConsoleEntry[] = []
  /** Tells the maker of a failure, once there is a way to. */
  reportar: ((fallo: Fallo) => void) | undefined
  #contador = 0
  #lista = false
  #ganchos = false
  #almacenAvisado = false
  #espera: ReturnType<typeof setTimeout> | undefined

  /** `depuracion`: also keeps what is only information. */
  constructor(private readonly depuracion: boolean = !import.meta.env?.PROD) {
    makeAutoObservable<this, 'depuracion'>(
      this,
      { entries: observableShallow, reportar: false, depuracion: false },
      { autoBind: true },
    )
  }

  log({ nivel = 'info', fuente, mensaje, traza }: Anotacion & { nivel?: AppConsoleLevel }): void {
    if (nivel === 'info' && !this.depuracion) return
    const entrada: AppConsoleEntry = {
      id: ++this.#contador,
      ts: new Date(),
      level: nivel,
      src: fuente.trim() || 'App',
      msg: enmascararSecretos(mensaje).trim(),
      st: enmascararSecretos(textoTraza(traza)) || undefined,
    }
    if (nivel !== 'info') console[nivel === 'error' ? 'error' : 'warn'](formatEntry(entrada))
    trasDibujo(() => this.agregar(entrada))
  }

  logAtInfo(anotacion: Anotacion): void {
    this.log({ ...anotacion, nivel: 'info' })
  }

  logWarn(anotacion: Anotacion): void {
    this.log({ ...anotacion, nivel: 'warning' })
  }

  logError(anotacion: Anotacion): void {
    this.reportar?.({ ...anotacion, traza: textoTraza(anotacion.traza) })
    this.log({ ...anotacion, nivel: 'error' })
  }

  get modo(): 'debug' | 'release' {
    return this.depuracion ? 'debug' : 'release'
  }

  get fullText(): string {
    return this.entries.map(formatEntry).join('\n') || 'Sin registros en consola.'
  }

  clear(): void {
    this.entries = []
    this.persistFailures()
    this.logWarn({ fuente: 'Consola', mensaje: 'Consola limpiada por el usuario' })
  }

  /** Hears every uncaught failure from here on, and brings back what earlier runs left. */
  async installHooks(ventana: EventTarget = globalThis as unknown as EventTarget): Promise<void> {
    if (this.#ganchos) return
    this.#ganchos = true
    const oir = (evento: Event) => {
      const { error, reason, message } = evento as ErrorEvent & PromiseRejectionEvent
      if (this.platformError(error ?? reason ?? message)) evento.preventDefault()
    }
    ventana.addEventListener?.('error', oir)
    ventana.addEventListener?.('unhandledrejection', oir)
    this.restoreFailures()
    this.logWarn({
      fuente: 'Sistema',
      mensaje: `Consola de fallos activa | modo: ${this.modo} | solo WARN/ERROR (INFO en debug) | persistencia local ON | API: ${urlBaseNube() || 'sin nube'}`,
    })
    this.logAtInfo({ fuente: 'Sistema', mensaje: 'Ganchos de errores activos: vistas y plataforma' })
  }

  /** A failure while a view was drawn; `donde` is which one. */
  errorDeVista(error: unknown, { donde, componentStack }: DatosDeVista = {}): void {
    this.logError({
      fuente: 'ReactError',
      mensaje: donde ? `${donde}: ${error}` : textoCrudo(error),
      traza: error instanceof Error ? error : componentStack,
    })
  }

  /** A failure that nobody caught. True when there is nothing more to do about it. */
  platformError(error: unknown): boolean {
    if (INOFENSIVO.test(String(error))) return true
    if (ILEGIBLE.test(String(error))) {
      if (!this.#almacenAvisado)
        this.logWarn({
          fuente: 'SecureStorage',
          mensaje:
            'Almacén seguro ilegible (BadPadding). Se ignora y se limpia al leer; reinstalación o cambio de firma suelen causarlo.',
        })
      this.#almacenAvisado = true
      return true
    }
    this.logError({ fuente: 'PlatformError', mensaje: textoCrudo(error), traza: error })
    return (error as { estado?: unknown } | undefined)?.estado === 401
  }

  restoreFailures(): void {
    try {
      const guardadas = leerEntradas(plataforma().preferencias.leer(CLAVE))
      const ids = new Set(guardadas.map(({ id }) => id))
      const nuevas = this.entries.filter(({ id, level }) => level !== 'info' && !ids.has(id))
      const todas = [...guardadas, ...nuevas].sort((a, b) => a.id - b.id).slice(-MAXIMO)
      this.#contador = Math.max(this.#contador, ...ids)
      if (todas.length > 0) this.entries = todas
    } catch {
      // A log that can't be read must not keep the program from starting.
    }
    this.#lista = true
    if (this.entries.some(({ level }) => level !== 'info')) this.programarGuardado()
  }

  persistFailures(): void {
    clearTimeout(this.#espera)
    try {
      const { preferencias } = plataforma()
      const fallos = this.entries.filter(({ level }) => level !== 'info').map(entradaAJson)
      const escrito = fallos.length
        ? preferencias.guardar(CLAVE, JSON.stringify(fallos))
        : preferencias.quitar(CLAVE)
      escrito.catch(() => {})
    } catch {
      // Nothing to write to yet.
    }
  }

  alCerrar(): void {
    clearTimeout(this.#espera)
  }

  private agregar(entrada: AppConsoleEntry) {
    runInAction(() => {
      this.entries = [...this.entries.slice(1 - MAXIMO), entrada]
    })
    if (entrada.level !== 'info') this.programarGuardado()
  }

  private programarGuardado() {
    if (!this.#lista) return
    clearTimeout(this.#espera)
    this.#espera = setTimeout(this.persistFailures, ESPERA_GUARDADO_MS)
  }
}

const textoCrudo = (error: unknown) => {
  const tipo = error instanceof Error ? error.name : typeof error
  return `Error crudo: ${tipo}: ${error instanceof Error ? error.message : String(error)}`
}
