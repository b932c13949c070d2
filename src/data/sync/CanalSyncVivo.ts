import { CanalNube } from '#data/cloud/CanalNube'
import { urlBaseNube, urlCanal } from '#data/cloud/urls'
import { buscarOpcional } from '#registry'
import { alLlegarAlguien, hayAlguien } from './hayAlguien'

declare module '#registry' {
  interface Servicios {
    CanalSyncVivo: CanalSyncVivo
  }
}

/** From an announcement to the look at what changed; longer after each look that found nothing, as where others are all day. */
const CALMA_MS = { primera: 800, mayor: 30_000, enCamino: 60_000 }

/** Tells that another station changed something. Several changes in quick succession are told once. */
export class CanalSyncVivo extends CanalNube {
  protected readonly msEntrePulsos = 25_000
  private readonly oyentes = new Set<() => void>()
  private espera: ReturnType<typeof setTimeout> | undefined
  private calma = CALMA_MS.primera
  /** This device is out with somebody: a look costs 80 kB there, and a busy shop announces a sale a minute. */
  enCamino = false

  constructor() {
    super()
    // Whoever takes it out of his pocket wants to see what he was just told of.
    alLlegarAlguien(() => this.espera && this.enCamino && this.mirarEn(CALMA_MS.primera))
  }

  /** Gives back how to stop listening. */
  alAvisar(oyente: () => void): () => void {
    this.oyentes.add(oyente)
    return () => void this.oyentes.delete(oyente)
  }

  /** What came of the last look. */
  anotarNovedades(hubo: boolean) {
    this.calma = hubo ? CALMA_MS.primera : Math.min(this.calma * 2, CALMA_MS.mayor)
  }

  override detener() {
    clearTimeout(this.espera)
    this.espera = undefined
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
    const calma = this.enCamino && !hayAlguien() ? CALMA_MS.enCamino : this.calma
    // Announcements that never stop would put off the look for ever.
    if (this.espera && calma > CALMA_MS.primera) return
    this.mirarEn(calma)
  }

  private mirarEn(ms: number) {
    clearTimeout(this.espera)
    this.espera = setTimeout(() => {
      this.espera = undefined
      for (const oyente of this.oyentes) oyente()
    }, ms)
  }
}
