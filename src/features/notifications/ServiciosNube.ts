import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import {
  type EstadosServicios,
  estadosServiciosNube,
  type ServicioNube,
} from '#data/cloud/estadosServiciosNube'

/** What the cloud has set up for the business, and what it is still at. */
export class ServiciosNube {
  cargando = false
  falla: string | undefined
  private estados: EstadosServicios | undefined

  constructor() {
    makeAutoObservable<this, 'estados'>(this, { estados: observableRef }, { autoBind: true })
    void this.cargar()
  }

  async cargar(): Promise<void> {
    this.cargando = true
    try {
      const estados = await estadosServiciosNube()
      runInAction(() => {
        this.estados = estados
        this.falla = undefined
      })
    } catch (error) {
      runInAction(() => {
        this.falla = mensajeDeError(error)
      })
    }
    runInAction(() => {
      this.cargando = false
    })
  }

  activo(servicio: ServicioNube): boolean {
    return this.estados?.[servicio] === 'activo'
  }

  /** In one word. Who hasn't heard from the cloud says nothing of it. */
  texto(servicio: ServicioNube): string {
    if (!this.estados) return this.cargando ? 'Consultando…' : 'Sin dato'
    const estado = this.estados[servicio] ?? 'pendiente'
    return estado ? estado[0]!.toUpperCase() + estado.slice(1) : 'Sin dato'
  }
}
