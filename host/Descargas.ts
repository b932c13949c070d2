import { randomUUID } from 'node:crypto'
import type { Readable } from 'node:stream'
import type { Descarga } from '#platform/host/FuncionesAnfitrion'

const msDeEspera = 60_000

/**
 * Long answers. The page fetches each of them once, by its key: a browser reads a download several times faster
 * than messages of a socket, most of all on a busy machine.
 */
export class Descargas {
  private flujos = new Map<string, Readable>()

  ofrecer(flujo: Readable): Descarga {
    const descarga = randomUUID()
    // A page that left never comes for it.
    const espera = setTimeout(() => this.tomar(descarga)?.destroy(), msDeEspera).unref()
    flujo.on('error', () => {}).on('close', () => clearTimeout(espera))
    this.flujos.set(descarga, flujo)
    return { descarga }
  }

  tomar(clave: string): Readable | undefined {
    const flujo = this.flujos.get(clave)
    this.flujos.delete(clave)
    return flujo
  }
}
