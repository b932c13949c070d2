import type { AvisoEquipo, Notificaciones } from '../Notificaciones'
import type { Oyente } from '../Sistema'

/** Those of a browser, for as long as the page is open. */
export class NotificacionesNavegador implements Notificaciones {
  private oyentes = new Set<Oyente<string>>()
  private puestas = new Map<string, Notification>()

  async mostrar(aviso: AvisoEquipo) {
    if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return false
    try {
      await this.poner(aviso)
      return true
    } catch {
      // The user reads it in the program instead.
      return false
    }
  }

  async quitarTodas() {
    for (const puesta of this.puestas.values()) puesta.close()
    this.puestas.clear()
  }

  alTocar(oyente: Oyente<string>) {
    this.oyentes.add(oyente)
    return () => this.oyentes.delete(oyente)
  }

  protected async poner({ clave, titulo, cuerpo, ruta, callado }: AvisoEquipo): Promise<void> {
    const puesta = new Notification(titulo, { body: cuerpo, tag: clave, silent: callado ?? null })
    this.puestas.set(clave, puesta)
    puesta.addEventListener('click', () => {
      puesta.close()
      window.focus()
      this.tocar(ruta)
    })
  }

  protected tocar(ruta: string) {
    for (const oyente of this.oyentes) oyente(ruta)
  }
}
