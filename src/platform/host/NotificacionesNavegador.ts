import type { AvisoEquipo, Notificaciones } from '../Notificaciones'
import type { Oyente } from '../Sistema'

/** One that takes the place of another is seen and heard like a new one: a browser would change it in silence. */
export const opcionesDe = ({
  clave,
  cuerpo,
  ruta,
  callado,
}: AvisoEquipo): NotificationOptions & { renotify: boolean } => ({
  body: cuerpo,
  tag: clave,
  renotify: true,
  silent: callado ?? null,
  data: { ruta },
})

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

  protected async poner(aviso: AvisoEquipo): Promise<void> {
    const { clave, titulo, ruta } = aviso
    const puesta = new Notification(titulo, opcionesDe(aviso))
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
