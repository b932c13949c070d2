import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { mensajeDeError } from '#data/cloud/errores'
import { leerObjeto, leerObjetos, leerTexto } from '#data/database/valores'

type Servicio = 'whatsapp' | 'correo' | 'storage'

/** What the cloud has set up for the business, and what it is still at. */
export class ServiciosNube {
  cargando = false
  falla: string | undefined
  private estados: Readonly<Record<string, string>> | undefined

  constructor() {
    makeAutoObservable<this, 'estados'>(this, { estados: observableRef }, { autoBind: true })
    void this.cargar()
  }

  async cargar(): Promise<void> {
    this.cargando = true
    const api = new ClienteApi({ conexion: 8000, recepcion: 12_000 })
    try {
      const { servicios } = leerObjeto(await api.get('/v1/servicios'))
      const leidos = leerObjetos(servicios).map(uno => [
        leerTexto(uno.servicio),
        leerTexto(uno.estado).trim(),
      ])
      runInAction(() => {
        this.estados = Object.fromEntries(leidos)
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

  activo(servicio: Servicio): boolean {
    return this.estados?.[servicio] === 'activo'
  }

  /** In one word. Who hasn't heard from the cloud says nothing of it. */
  texto(servicio: Servicio): string {
    if (!this.estados) return this.cargando ? 'Consultando…' : 'Sin dato'
    const estado = this.estados[servicio] ?? 'pendiente'
    return estado ? estado[0]!.toUpperCase() + estado.slice(1) : 'Sin dato'
  }
}
