import { makeObservable, observableRef, runInAction } from 'mobx'
import { CanalNube } from '#data/cloud/CanalNube'
import { urlCanal, urlLogin } from '#data/cloud/urls'
import { buscarOpcional } from '#registry'
import { pedirLogin } from './ClienteLogin'
import { leerSesionPresente, origenCliente, type SesionPresente } from './SesionPresente'

declare module '#registry' {
  interface Servicios {
    CanalPresencia: CanalPresencia
  }
}

const MS_ENTRE_PULSOS_HTTP = 120_000

/** Where a proxy lets no live channel through, the device still counts as in use. */
const pulsarPorHttp = () => {
  const token = buscarOpcional('EstadoSesion')?.token
  if (token) void pedirLogin('POST', '/v1/sesiones/pulso', { cuerpo: origenCliente(), token }).catch(() => {})
}

/** Tells the cloud that this device is in use, and hears which others are. */
export class CanalPresencia extends CanalNube {
  protected readonly msEntrePulsos = 20_000
  sesiones: readonly SesionPresente[] = []

  private latidoHttp: ReturnType<typeof setInterval> | undefined

  constructor() {
    super()
    makeObservable(this, { sesiones: observableRef })
  }

  override iniciar() {
    super.iniciar()
    if (!this.direccion()) return
    this.latidoHttp = setInterval(pulsarPorHttp, MS_ENTRE_PULSOS_HTTP)
    pulsarPorHttp()
  }

  override detener() {
    clearInterval(this.latidoHttp)
    // Of the next account they are nobody's.
    runInAction(() => {
      this.sesiones = []
    })
    super.detener()
  }

  protected direccion() {
    const token = buscarOpcional('EstadoSesion')?.token
    return token && urlLogin() ? urlCanal(urlLogin(), '/v1/sesiones/presencia-ws', token) : undefined
  }

  protected pulso() {
    return { tipo: 'pulso', ...origenCliente() }
  }

  protected recibir({ tipo, sesiones }: Record<string, unknown>) {
    if (tipo !== 'sesiones' || !Array.isArray(sesiones)) return
    runInAction(() => {
      this.sesiones = sesiones.map(leerSesionPresente)
    })
  }
}
