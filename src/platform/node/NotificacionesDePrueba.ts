import type { AvisoEquipo, Notificaciones } from '../Notificaciones'
import type { Oyente } from '../Sistema'

/** A device that remembers what it has shown. */
export class NotificacionesDePrueba implements Notificaciones {
  /** False: the user doesn't want any. */
  permitidas = true
  mostradas: AvisoEquipo[] = []
  private oyentes = new Set<Oyente<string>>()

  async mostrar(aviso: AvisoEquipo) {
    if (this.permitidas) this.mostradas.push(aviso)
    return this.permitidas
  }

  async quitarTodas() {
    this.mostradas = []
  }

  alTocar(oyente: Oyente<string>) {
    this.oyentes.add(oyente)
    return () => this.oyentes.delete(oyente)
  }

  tocar(ruta: string) {
    for (const oyente of this.oyentes) oyente(ruta)
  }
}
