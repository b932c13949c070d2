import { CanalNube } from '#data/cloud/CanalNube'
import { urlBaseNube, urlCanal } from '#data/cloud/urls'
import { buscarOpcional } from '#registry'

declare module '#registry' {
  interface Servicios {
    CanalSyncVivo: CanalSyncVivo
  }
}

const MS_DE_CALMA = 800

/** Tells that another station changed something. Several changes in quick succession are told once. */
export class CanalSyncVivo extends CanalNube {
  protected readonly msEntrePulsos = 25_000
  private readonly oyentes = new Set<() => void>()
  private espera: ReturnType<typeof setTimeout> | undefined

  /** Gives back how to stop listening. */
  alAvisar(oyente: () => void): () => void {
    this.oyentes.add(oyente)
    return () => void this.oyentes.delete(oyente)
  }

  override detener() {
    clearTimeout(this.espera)
    super.detener()
  }

  protected direccion() {
    const token = buscarOpcional('EstadoSesion')?.token
    return token && urlBaseNube() ? urlCanal(urlBaseNube(), '/v1/sync/vivo', token) : undefined
  }

  protected pulso() {
    return { tipo: 'ping' }
  }

  protected recibir({ tipo }: Record<string, unknown>) {
    if (tipo !== 'sync') return
    clearTimeout(this.espera)
    this.espera = setTimeout(() => {
      for (const oyente of this.oyentes) oyente()
    }, MS_DE_CALMA)
  }
}
