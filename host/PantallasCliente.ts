import type { IncomingMessage, ServerResponse } from 'node:http'
import type { ContenidoPantallaCliente } from '#platform/PantallaCliente'

const suceso = (contenido: ContenidoPantallaCliente) => `data: ${JSON.stringify(contenido)}\n\n`

/** Hands what the till shows on to the customer's screens. They only listen. */
export class PantallasCliente {
  private abiertas = new Set<ServerResponse>()
  /** Until the till says whose shop it is. */
  private ultimo: ContenidoPantallaCliente = { titulo: 'Bienvenido' }

  async mostrar(contenido: ContenidoPantallaCliente) {
    this.ultimo = contenido
    for (const pantalla of this.abiertas) pantalla.write(suceso(contenido))
  }

  /** The till has closed: no ticket is left on them. */
  descansar() {
    void this.mostrar({ titulo: this.ultimo.titulo })
  }

  /** A screen that begins to listen learns at once how things stand. */
  atender(peticion: IncomingMessage, respuesta: ServerResponse) {
    respuesta.writeHead(200, { 'content-type': 'text/event-stream', 'cache-control': 'no-store' })
    respuesta.write(`retry: 2000\n\n${suceso(this.ultimo)}`)
    this.abiertas.add(respuesta)
    peticion.on('close', () => this.abiertas.delete(respuesta))
  }
}
