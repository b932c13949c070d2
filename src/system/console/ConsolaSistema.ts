import { makeAutoObservable, observableShallow } from 'mobx'
import { trasDibujo } from '#app/trasDibujo'
import { enmascararSecretos } from './enmascarar'

declare module '#app/registry' {
  interface Servicios {
    ConsolaSistema: ConsolaSistema
  }
}

export type AppConsoleLevel = 'info' | 'warning' | 'error'

export interface AppConsoleEntry {
  readonly id: number
  readonly ts: Date
  readonly level: AppConsoleLevel
  readonly src: string
  readonly msg: string
  readonly st?: string
}

export interface Anotacion {
  fuente: string
  mensaje: string
  /** A caught failure, or the text of its trace. */
  traza?: unknown
}

/** The one log of the program. */
export class ConsolaSistema {
  entries: AppConsoleEntry[] = []
  private contador = 0

  constructor() {
    makeAutoObservable(this, { entries: observableShallow }, { autoBind: true })
  }

  log({ nivel = 'info', fuente, mensaje, traza }: Anotacion & { nivel?: AppConsoleLevel }) {
    this.contador += 1
    const entrada: AppConsoleEntry = {
      id: this.contador,
      ts: new Date(),
      level: nivel,
      src: fuente.trim() || 'App',
      msg: enmascararSecretos(mensaje).trim(),
      st: traza == null ? undefined : String(traza),
    }
    trasDibujo(() => this.entries.push(entrada))
  }

  logAtInfo(anotacion: Anotacion) {
    this.log({ ...anotacion, nivel: 'info' })
  }

  logWarn(anotacion: Anotacion) {
    this.log({ ...anotacion, nivel: 'warning' })
  }

  logError(anotacion: Anotacion) {
    this.log({ ...anotacion, nivel: 'error' })
  }
}
