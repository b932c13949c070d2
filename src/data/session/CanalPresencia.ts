import { makeObservable, observableRef, runInAction } from 'mobx'
import { CanalNube } from '#data/cloud/CanalNube'
import { urlCanal, urlLogin } from '#data/cloud/urls'
import { buscarOpcional } from '#registry'
import { leerSesionPresente, type SesionPresente } from './SesionPresente'

declare module '#registry' {
  interface Servicios {
    CanalPresencia: CanalPresencia
  }
}

/** Tells the cloud that this device is in use, and hears which others are. */
export class CanalPresencia extends CanalNube {
  protected readonly msEntrePulsos = 20_000
  sesiones: readonly SesionPresente[] = []

  constructor() {
    super()
    makeObservable(this, { sesiones: observableRef })
  }

  protected direccion() {
    const token = buscarOpcional('EstadoSesion')?.token
    return token && urlLogin() ? urlCanal(urlLogin(), '/v1/sesiones/presencia-ws', token) : undefined
  }

  protected pulso() {
    return { tipo: 'pulso', origen_cliente: 'ESCRITORIO' }
  }

  protected recibir({ tipo, sesiones }: Record<string, unknown>) {
    if (tipo !== 'sesiones' || !Array.isArray(sesiones)) return
    runInAction(() => {
      this.sesiones = sesiones.map(leerSesionPresente)
    })
  }
}
