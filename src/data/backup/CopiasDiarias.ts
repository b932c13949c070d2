import { makeAutoObservable, runInAction } from 'mobx'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { plataforma } from '#platform/Plataforma'
import { ARCHIVO_PREFERENCIAS } from '#platform/PreferenciasSqlite'
import { buscarOpcional } from '#registry'
import { ARCHIVO_NUEVO } from './archivoNuevo'

declare module '#registry' {
  interface Servicios {
    CopiasDiarias: CopiasDiarias
  }
}

const MS_ENTRE_MIRADAS = 3600_000

/** Keeps the copies of the last days up to date, and knows whether the data in use are still whole. */
export class CopiasDiarias {
  /** Something in the open business can't be read. */
  danada = false
  /** The disk is too full to keep a copy. */
  sinEspacio = false

  constructor() {
    makeAutoObservable(this, {}, { autoBind: true })
    // A restore that was cut off. Later the file may belong to the next one.
    plataforma()
      .bases.borrar(ARCHIVO_NUEVO)
      .catch(() => {})
    plataforma().bases.alEncontrarDano(archivo => {
      if (archivo === baseLocalAbierta()?.archivo) this.fijar('danada')
    })
  }

  iniciar() {
    void this.copiar()
    setInterval(this.copiar, MS_ENTRE_MIRADAS)
  }

  /** The machine makes a copy only when the last one is some hours old. */
  async copiar(): Promise<void> {
    for (const archivo of [baseLocalAbierta()?.archivo, ARCHIVO_PREFERENCIAS]) {
      if (!archivo) continue
      try {
        const resultado = await plataforma().bases.copiar(archivo)
        if (archivo !== ARCHIVO_PREFERENCIAS) this.fijar(resultado)
      } catch (traza) {
        const mensaje = `No se pudo copiar ${archivo}`
        buscarOpcional('ConsolaSistema')?.logError({ fuente: 'Copias', mensaje, traza })
      }
    }
  }

  /** The data have been made whole. */
  reparada() {
    this.danada = false
  }

  private fijar(resultado: 'danada' | 'sinEspacio' | 'hecha' | 'alDia') {
    runInAction(() => {
      this.danada ||= resultado === 'danada'
      this.sinEspacio = resultado === 'sinEspacio'
    })
  }
}
