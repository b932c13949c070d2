import type { AvisoEquipo, Notificaciones } from '../Notificaciones'
import type { Oyente } from '../Sistema'

/** Those of the browser. */
export class NotificacionesNavegador implements Notificaciones {
  private oyentes = new Set<Oyente<string>>()
  private puestas = new Map<string, Notification>()

  constructor() {
    // What the service worker has shown comes back through it.
    navigator.serviceWorker?.addEventListener('message', ({ data }) => {
      if (typeof data?.tocada === 'string') this.tocar(data.tocada)
    })
  }

  async mostrar({ clave, titulo, cuerpo, ruta, callado }: AvisoEquipo) {
    if (typeof Notification === 'undefined' || Notification.permission !== 'granted') return false
    const opciones = { body: cuerpo, tag: clave, silent: callado ?? null, data: { ruta } }
    try {
      const registro = await registroActivo()
      if (registro) await registro.showNotification(titulo, opciones)
      else this.poner(new Notification(titulo, opciones), clave, ruta)
      return true
    } catch {
      // The user reads it in the program instead.
      return false
    }
  }

  async quitarTodas() {
    for (const puesta of this.puestas.values()) puesta.close()
    this.puestas.clear()
    const registro = await registroActivo()
    for (const puesta of (await registro?.getNotifications()) ?? []) puesta.close()
  }

  alTocar(oyente: Oyente<string>) {
    this.oyentes.add(oyente)
    return () => this.oyentes.delete(oyente)
  }

  private poner(aviso: Notification, clave: string, ruta: string) {
    this.puestas.set(clave, aviso)
    aviso.addEventListener('click', () => {
      aviso.close()
      window.focus()
      this.tocar(ruta)
    })
  }

  private tocar(ruta: string) {
    for (const oyente of this.oyentes) oyente(ruta)
  }
}

/** A phone shows them by a service worker alone. Beside a host there is none. */
async function registroActivo(): Promise<ServiceWorkerRegistration | undefined> {
  const registro = await navigator.serviceWorker?.getRegistration()
  return registro?.active ? registro : undefined
}
