import { randomBytes, timingSafeEqual } from 'node:crypto'
import { once } from 'node:events'
import http, { type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { type Duplex, pipeline } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { BYTES_POR_TRAMA } from '#platform/host/Canal'
import { cierres, type Saludo } from '#platform/host/saludo'
import type { TipoRed } from '#platform/Sistema'
import type { DarPagina } from './paginaConstruida'
import { type Recursos, SesionPagina } from './SesionPagina'

const msParaVolver = 60_000
const msDeBoleto = 120_000
const msParaDespedirse = 2000

const opcionesSocket = { noServer: true, perMessageDeflate: false, handleProtocols: () => 'tiendora' }

interface PaginaConectada {
  id: string
  /** The browser's tab, which stays the same when the page is loaded again. */
  ventana: string
  sesion: SesionPagina
  socket?: WebSocket
  ausencia?: NodeJS.Timeout
}

/**
 * Serves the page and gives it the ports of this machine. Only loopback reaches it, and only a page of its own
 * origin that knows the secret of this run gets further than the page's files.
 */
export class Servidor {
  readonly llave = secreto()
  private puerto = 0
  private boletos = new Set<string>()
  private paginas = new Map<string, PaginaConectada>()
  private servidor = http.createServer((peticion, respuesta) => this.atender(peticion, respuesta))
  private sockets = new WebSocketServer({ ...opcionesSocket, maxPayload: BYTES_POR_TRAMA })
  /** For those without a valid secret: they are told so, and nobody listens to them. */
  private negados = new WebSocketServer({ ...opcionesSocket, maxPayload: 1 })
  /** Ends when all windows that were sent away have let go of their databases. */
  private relevo: Promise<unknown> = Promise.resolve()

  constructor(
    private recursos: Recursos,
    private darPagina: DarPagina,
  ) {
    this.servidor.on('upgrade', (peticion, socket, resto) => this.subir(peticion, socket, resto))
  }

  get origen() {
    return `http://127.0.0.1:${this.puerto}`
  }

  async escuchar(puerto = 0): Promise<void> {
    this.servidor.listen(puerto, '127.0.0.1')
    try {
      await once(this.servidor, 'listening')
    } catch (error) {
      const { code } = error as NodeJS.ErrnoException
      if (code === 'EADDRINUSE') throw new Error(`otro programa usa el puerto ${puerto}.`)
      // Some are kept for the system.
      throw code === 'EACCES' ? new Error(`este equipo no permite usar el puerto ${puerto}.`) : error
    }
    this.puerto = (this.servidor.address() as AddressInfo).port
  }

  /** Opens the program once, and soon. It is used up when its page has answered: one that is loaded again before comes back with it. */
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
    if (carpeta === 'pantalla-cliente') return this.recursos.pantallas.atender(peticion, respuesta)
    if (peticion.method === 'GET' || peticion.method === 'HEAD') return this.darPagina(peticion, respuesta)
    return contestar(405, 'Método no permitido')
  }

  /** A name that only leads here by a foreign DNS answer isn't ours. */
  private esPropia(host = '') {
    return host === `127.0.0.1:${this.puerto}` || host === `localhost:${this.puerto}`
  }

  private subir(peticion: IncomingMessage, socket: Duplex, resto: Buffer) {
    const { host, origin } = peticion.headers
    const [ruta, datos] = (peticion.url ?? '').split('?')
    if (!this.esPropia(host) || origin !== `http://${host}` || ruta !== '/anfitrion') {
      socket.end('HTTP/1.1 403 Forbidden\r\nconnection: close\r\ncontent-length: 0\r\n\r\n')
      return
    }
    const llave = peticion.headers['sec-websocket-protocol']?.split(/, */)[1] ?? ''
    const conocida = iguales(llave, this.llave) || this.boletos.has(llave)
    const sockets = conocida ? this.sockets : this.negados
    sockets.handleUpgrade(peticion, socket, resto, ws => {
      ws.on('error', () => ws.terminate())
      if (conocida) {
        ws.once('message', () => this.boletos.delete(llave))
        return void this.recibir(ws, new URLSearchParams(datos))
      }
      ws.close(cierres.llave)
      setTimeout(() => ws.terminate(), msParaDespedirse).unref()
    })
  }

  private async recibir(socket: WebSocket, datos: URLSearchParams) {
    const id = datos.get('pagina') ?? ''
    const recibidos = Number(datos.get('recibidos'))
    let pagina = this.paginas.get(id)
    if (!pagina) {
      if (recibidos > 0) return socket.close(cierres.detenido)
      const ventana = datos.get('ventana') ?? ''
      if (!datos.has('relevar') && this.hayOtra(ventana)) return socket.close(cierres.otraVentana)
      this.relevarTodas()
      pagina = { id, ventana, sesion: new SesionPagina(this.recursos) }
      this.paginas.set(id, pagina)
    }
    const { sesion } = pagina
    clearTimeout(pagina.ausencia)
    pagina.socket?.terminate()
    pagina.socket = socket
    socket.on('close', codigo => this.alCerrar(pagina, socket, codigo))
    await this.relevo
    // Meanwhile it may have left, or another window may have come.
    if (pagina.socket !== socket || socket.readyState !== socket.OPEN) return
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
  }

  /** Somebody works in another window: only who was opened on purpose may take over, never a link of a strange page. */
  private hayOtra(ventana: string) {
    const otras = [...this.paginas.values()].filter(pagina => pagina.ventana !== ventana)
    return otras.some(({ socket }) => socket && socket.readyState === socket.OPEN)
  }

  /** Lists live in the page's memory, so only one window works at a time: the newest. */
  private relevarTodas() {
    const despedidas = [...this.paginas.values()].map(pagina => this.despedir(pagina, cierres.otraVentana))
    this.relevo = Promise.all([this.relevo, ...despedidas])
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
    await colgar(pagina.socket, codigo)
    await pagina.sesion.terminar()
  }
}

/** What the page had sent by then still arrives. */
async function colgar(socket: WebSocket | undefined, codigo: number) {
  if (!socket || socket.readyState === socket.CLOSED) return
  const cerrado = once(socket, 'close')
  const espera = setTimeout(() => socket.terminate(), msParaDespedirse)
  socket.close(codigo)
  await cerrado
  clearTimeout(espera)
}

const secreto = () => randomBytes(24).toString('base64url')

function iguales(a: string, b: string) {
  const [x, y] = [Buffer.from(a), Buffer.from(b)]
  return x.length === y.length && timingSafeEqual(x, y)
}
