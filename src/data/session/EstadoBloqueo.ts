import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { plataforma } from '#platform/Plataforma'

declare module '#registry' {
  interface Servicios {
    EstadoBloqueo: EstadoBloqueo
  }
}

/** Name and photo by which the lock screen greets whoever this device belongs to. */
export class EstadoBloqueo {
  nombreMostrado: string | undefined
  foto: Uint8Array | undefined

  constructor() {
    makeAutoObservable(this, { foto: observableRef }, { autoBind: true })
  }

  /** What is not given stays; an empty name or photo goes. */
  actualizar({ nombre, foto }: { nombre?: string; foto?: Uint8Array }) {
    if (nombre !== undefined) this.nombreMostrado = nombre.trim() || undefined
    if (foto) this.foto = foto.length ? foto : undefined
  }

  /** On screen and in the store. */
  async olvidar(): Promise<void> {
    runInAction(() => this.actualizar({ nombre: '', foto: new Uint8Array() }))
    const { preferencias } = plataforma()
    const claves = ['bloqueo_nombre_mostrar', 'bloqueo_correo', 'bloqueo_foto_url']
    await Promise.all(claves.map(clave => preferencias.quitar(clave)))
  }
}
