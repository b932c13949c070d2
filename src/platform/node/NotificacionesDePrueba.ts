import type { AvisoEquipo, AvisoPlaneado, Notificaciones } from '../Notificaciones'
import type { Oyente } from '../Sistema'

/** A device that remembers what it has shown. */
export class NotificacionesDePrueba implements Notificaciones {
  /** False: the user doesn't want any. */
  permitidas = true
  mostradas: AvisoEquipo[] = []
  /** What it would show while the program is closed, and what it has shown then. */
  planeadas: readonly AvisoPlaneado[] = []
  mostradasSola: string[] = []
  sinPrograma = {
    planear: async (avisos: readonly AvisoPlaneado[]) => {
      this.planeadas = avisos
    },
    tomarMostrados: async () => this.mostradasSola.splice(0),
  }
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
