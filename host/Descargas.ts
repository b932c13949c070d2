import { randomUUID } from 'node:crypto'
import { PassThrough, type Readable, type Writable } from 'node:stream'

const msDeEspera = 60_000

/**
 * Long answers. The page fetches each of them once, by its key: a browser reads a download several times faster
 * than messages of a socket, most of all on a busy machine.
 */
export class Descargas {
  private flujos = new Map<string, Readable>()

  abrir(): { clave: string; flujo: Writable } {
    const clave = randomUUID()
    const flujo = new PassThrough()
    // A page that left never comes for it.
    const espera = setTimeout(() => this.tomar(clave)?.destroy(), msDeEspera).unref()
    flujo.on('error', () => {}).on('close', () => clearTimeout(espera))
    this.flujos.set(clave, flujo)
    return { clave, flujo }
  }

  tomar(clave: string): Readable | undefined {
    const flujo = this.flujos.get(clave)
    this.flujos.delete(clave)
    return flujo
  }
}
