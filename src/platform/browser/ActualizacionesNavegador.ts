import type { Actualizaciones, EdicionNueva } from '../Actualizaciones'
import { recargar } from '../recargar'
import type { Oyente, VersionApp } from '../Sistema'

const TRABAJADOR = './trabajador.js'
const MS_RELEVO = 10_000

/** Keeps the program on this device, by a service worker, and fetches newer editions beside the running one. */
export class ActualizacionesNavegador implements Actualizaciones {
  private oyentes = new Set<Oyente<EdicionNueva>>()
  private nueva: EdicionNueva | undefined
  private seguido: ServiceWorker | undefined
  private registro: Promise<ServiceWorkerRegistration> | undefined

  async buscar() {
    this.registro ??= this.registrar().catch(error => {
      this.registro = undefined
      throw error
    })
    const registro = await this.registro
    // The very first one is on its way: nothing can be newer.
    if (!registro.active) return
    await registro.update()
    // Its event comes a moment after the answer, which would be that there is nothing newer.
    this.seguir(registro)
  }

  alHallar(oyente: Oyente<EdicionNueva>) {
    this.oyentes.add(oyente)
    if (this.nueva) oyente(this.nueva)
    return () => this.oyentes.delete(oyente)
  }

  async instalar() {
    const { waiting } = (await this.registro) ?? {}
    const relevo = new Promise(seguir =>
      navigator.serviceWorker.addEventListener('controllerchange', seguir, { once: true }),
    )
    waiting?.postMessage('activar')
    // Where the old one can't let go, it does once its page is gone.
    const espera = new Promise(seguir => setTimeout(seguir, MS_RELEVO))
    if (waiting) await Promise.race([relevo, espera])
    recargar()
  }

  private async registrar() {
    const { serviceWorker } = navigator
    const registro = await serviceWorker.register(TRABAJADOR, { updateViaCache: 'none' })
    registro.addEventListener('updatefound', () => this.seguir(registro))
    serviceWorker.addEventListener('message', ({ data }) => {
      if (this.nueva && this.nueva.avance < 1 && typeof data?.avance === 'number')
        this.avisar({ avance: Math.min(data.avance, 0.99) })
    })
    this.seguir(registro)
    return registro
  }

  /** The first one of all is no update: it is what runs. */
  private seguir({ active, installing, waiting }: ServiceWorkerRegistration) {
    const trabajador = installing ?? waiting
    if (!active || !trabajador || trabajador === this.seguido) return
    this.seguido = trabajador
    const mirar = () => {
      if (trabajador.state === 'installed') this.avisar({ avance: 1, fallida: undefined })
      if (trabajador.state === 'redundant') this.avisar({ fallida: true })
    }
    this.nueva = undefined
    // At once: whoever has asked would be told that there is nothing newer.
    this.avisar({ avance: 0 })
    trabajador.addEventListener('statechange', mirar)
    mirar()
    void preguntarVersion(trabajador).then(version => this.avisar({ version }))
  }

  private avisar(cambio: Partial<EdicionNueva>) {
    this.nueva = { avance: 0, ...this.nueva, ...cambio }
    for (const oyente of this.oyentes) oyente(this.nueva)
  }
}

function preguntarVersion(trabajador: ServiceWorker): Promise<VersionApp> {
  const { port1, port2 } = new MessageChannel()
  return new Promise(cumplir => {
    port1.onmessage = ({ data }) => cumplir(data)
    trabajador.postMessage('edicion', [port2])
  })
}
