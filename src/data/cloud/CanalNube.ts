import { makeObservable, observable, runInAction } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import type { CanalVivo } from '#platform/PuertoNube'
import { buscarOpcional } from '#registry'

const MS_DE_MAS = 2000
const MS_MAXIMO = 30_000

/** A line on which the cloud speaks first. It comes back by itself as long as somebody is signed in. */
export abstract class CanalNube {
  conectado = false
  private canal: CanalVivo | undefined
  private intentos = 0
  private latido: ReturnType<typeof setInterval> | undefined
  private regreso: ReturnType<typeof setTimeout> | undefined
  /** Each start and stop begins a new turn; what belongs to an older one has no effect any more. */
  private turno = 0

  protected abstract readonly msEntrePulsos: number
  /** Where to connect now; nothing when nobody is signed in. */
  protected abstract direccion(): string | undefined
  protected abstract pulso(): Record<string, unknown>
  protected abstract recibir(mensaje: Record<string, unknown>): void

  constructor() {
    makeObservable(this, { conectado: observable })
  }

  iniciar() {
    this.detener()
    void this.conectar(this.turno)
  }

  detener() {
    this.turno++
    this.intentos = 0
    this.soltar()
  }

  alCerrar() {
    this.detener()
  }

  private soltar() {
    clearInterval(this.latido)
    clearTimeout(this.regreso)
    void this.canal?.cerrar().catch(() => {})
    this.canal = undefined
    runInAction(() => {
      this.conectado = false
    })
  }

  private async conectar(turno: number) {
    if (turno !== this.turno || !this.direccion()) return
    try {
      // A browser isn't told that a line was refused for its old token: it would try that one for ever.
      const sesion = buscarOpcional('ServicioSesion')
      if (sesion && !(await sesion.renovarSesion())) await sesion.manejarSesionPerdida()
      const url = this.direccion()
      if (!url || turno !== this.turno) return
      const canal = await plataforma().nube.abrirCanal(url)
      if (turno !== this.turno) return void canal.cerrar()
      this.canal = canal
      this.intentos = 0
      runInAction(() => {
        this.conectado = true
      })
      const pulsar = () => void canal.enviar(JSON.stringify(this.pulso())).catch(() => {})
      this.latido = setInterval(pulsar, this.msEntrePulsos)
      pulsar()
      for (let texto = await canal.recibir(); texto !== undefined; texto = await canal.recibir())
        if (turno === this.turno) this.leer(texto)
    } catch (error) {
      // Closed from far away, perhaps: the session tells.
      if (turno === this.turno && String(error).includes('401'))
        await buscarOpcional('ServicioSesion')?.manejarSesionPerdida()
    }
    if (turno === this.turno) this.programarRegreso(turno)
  }

  private programarRegreso(turno: number) {
    this.soltar()
    this.intentos++
    const espera = Math.min(MS_DE_MAS * this.intentos, MS_MAXIMO)
    this.regreso = setTimeout(() => void this.conectar(turno), espera)
  }

  private leer(texto: string) {
    try {
      const mensaje: unknown = JSON.parse(texto)
      if (mensaje && typeof mensaje === 'object') this.recibir(mensaje as Record<string, unknown>)
    } catch {}
  }
}
