import { randomBytes, timingSafeEqual } from 'node:crypto'
import http, { type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type Duplex, pipeline } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { cierres, type Saludo } from '#platform/anfitrion/saludo'
import type { TipoRed } from '#platform/Sistema'
import type { DarPagina } from './paginaConstruida'
import { type Recursos, SesionPagina } from './SesionPagina'

const bytesPorMensaje = 256 * 1024 * 1024
const msParaVolver = 60_000
const msDeBoleto = 120_000

interface PaginaConectada {
  id: string
  sesion: SesionPagina
  secundaria: boolean
  socket?: WebSocket
  ausencia?: NodeJS.Timeout
}

/**
 * Serves the page and gives it the ports of this machine. Only loopback reaches it, and only a page of its own
 * origin that knows the secret of this run gets further than the page's files.
 */
export class Servidor {
  readonly llave = secreto()
  private boletos = new Set<string>()
  private paginas = new Map<string, PaginaConectada>()
  private servidor = http.createServer((peticion, respuesta) => this.atender(peticion, respuesta))
  private sockets = new WebSocketServer({
    noServer: true,
    maxPayload: bytesPorMensaje,
    perMessageDeflate: false,
    handleProtocols: () => 'tiendora',
  })

  constructor(
    private recursos: Recursos,
    private darPagina: DarPagina,
  ) {
    this.servidor.on('upgrade', (peticion, socket, resto) => this.subir(peticion, socket, resto))
  }

  get origen() {
    return `http://127.0.0.1:${(this.servidor.address() as AddressInfo).port}`
  }

  escuchar(puerto = 0): Promise<void> {
    return new Promise((cumplir, rechazar) => {
      this.servidor.once('error', (error: NodeJS.ErrnoException) =>
        rechazar(error.code === 'EADDRINUSE' ? new Error(`otro programa usa el puerto ${puerto}.`) : error),
      )
      this.servidor.listen(puerto, '127.0.0.1', cumplir)
    })
  }

  /** Opens the program once, and soon: it travels where other users of this machine may read it. */
  nuevoBoleto(): string {
    const boleto = secreto()
    this.boletos.add(boleto)
    setTimeout(() => this.boletos.delete(boleto), msDeBoleto).unref()
    return boleto
  }

  avisarRed(tipos: readonly TipoRed[]) {
    for (const { sesion } of this.paginas.values()) sesion.avisarRed(tipos)
  }

  avisarDano(archivo: string) {
    for (const { sesion } of this.paginas.values()) sesion.avisarDano(archivo)
  }

  async cerrar() {
    this.servidor.close()
    await Promise.all([...this.paginas.values()].map(pagina => this.despedir(pagina, cierres.detenido)))
    this.servidor.closeAllConnections()
  }

  private atender(peticion: IncomingMessage, respuesta: ServerResponse) {
    const contestar = (estado: number, texto: string) =>
      respuesta.writeHead(estado, { 'content-type': 'text/plain; charset=utf-8' }).end(texto)
    if (!this.esPropia(peticion.headers.host)) return contestar(403, 'Dirección no permitida')
    const autorizada = iguales(peticion.headers.authorization?.replace('Bearer ', '') ?? '', this.llave)
    const [, carpeta, clave = ''] = (peticion.url ?? '').split('/')
    if (carpeta === 'boleto' || carpeta === 'descargas') {
      if (!autorizada) return contestar(403, 'Llave no válida')
      if (carpeta === 'boleto') return contestar(200, this.nuevoBoleto())
      const flujo = this.recursos.descargas.tomar(clave)
      return flujo ? pipeline(flujo, respuesta, () => {}) : contestar(404, 'No existe')
    }
    if (peticion.method === 'GET' || peticion.method === 'HEAD') return this.darPagina(peticion, respuesta)
    return contestar(405, 'Método no permitido')
  }

  /** A name that only leads here by a foreign DNS answer isn't ours. */
  private esPropia(host = '') {
    const { port } = this.servidor.address() as AddressInfo
    return host === `127.0.0.1:${port}` || host === `localhost:${port}`
  }

  private subir(peticion: IncomingMessage, socket: Duplex, resto: Buffer) {
    const { host, origin } = peticion.headers
    const url = new URL(peticion.url ?? '/', 'http://127.0.0.1')
    if (!this.esPropia(host) || origin !== `http://${host}` || url.pathname !== '/anfitrion') {
      socket.end('HTTP/1.1 403 Forbidden\r\nconnection: close\r\ncontent-length: 0\r\n\r\n')
      return
    }
    this.sockets.handleUpgrade(peticion, socket, resto, ws => {
      ws.on('error', () => ws.terminate())
      const llave = peticion.headers['sec-websocket-protocol']?.split(/, */)[1] ?? ''
      if (iguales(llave, this.llave) || this.boletos.delete(llave)) void this.recibir(ws, url.searchParams)
      else ws.close(cierres.llave)
    })
  }

  private async recibir(socket: WebSocket, datos: URLSearchParams) {
    const id = datos.get('pagina') ?? ''
    const recibidos = Number(datos.get('recibidos'))
    let pagina = this.paginas.get(id)
    if (!pagina) {
      if (recibidos > 0) return socket.close(cierres.detenido)
      pagina = { id, sesion: new SesionPagina(this.recursos), secundaria: datos.has('secundaria') }
      this.paginas.set(id, pagina)
      await this.relevar(pagina)
    }
    const { sesion } = pagina
    clearTimeout(pagina.ausencia)
    pagina.socket?.terminate()
    pagina.socket = socket
    const saludo: Saludo = { llave: this.llave, recibidos: sesion.canal.recibidos }
    socket.send(JSON.stringify(saludo))
    sesion.canal.conectar(trama => socket.send(trama), recibidos)
    socket.on('message', (trama: Buffer, binaria) => {
      // What still comes from a socket that was replaced is sent again on the new one.
      if (pagina.socket !== socket) return
      try {
        sesion.canal.recibir(binaria ? trama : trama.toString())
      } catch {
        socket.close(1003)
      }
    })
    socket.on('close', codigo => this.alCerrar(pagina, socket, codigo))
    // It may have closed while the former window was being sent away.
    if (socket.readyState > socket.OPEN) this.alCerrar(pagina, socket, 1006)
  }

  /** Lists live in the page's memory, so only one main window works at a time: the newest. */
  private async relevar(nueva: PaginaConectada) {
    if (nueva.secundaria) return
    const anteriores = [...this.paginas.values()].filter(p => p !== nueva && !p.secundaria)
    await Promise.all(anteriores.map(pagina => this.despedir(pagina, cierres.otraVentana)))
  }

  private alCerrar(pagina: PaginaConectada, socket: WebSocket, codigo: number) {
    if (pagina.socket !== socket) return
    pagina.sesion.canal.desconectar()
    // 1001: the browser says that the page is gone.
    if (codigo === cierres.adios || codigo === 1001) void this.despedir(pagina, cierres.adios)
    else
      pagina.ausencia = setTimeout(() => void this.despedir(pagina, cierres.detenido), msParaVolver).unref()
  }

  private async despedir(pagina: PaginaConectada, codigo: number) {
    if (!this.paginas.delete(pagina.id)) return
    clearTimeout(pagina.ausencia)
    pagina.socket?.close(codigo)
    await pagina.sesion.terminar()
  }
}

const secreto = () => randomBytes(24).toString('base64url')

function iguales(a: string, b: string) {
  const [x, y] = [Buffer.from(a), Buffer.from(b)]
  return x.length === y.length && timingSafeEqual(x, y)
}
