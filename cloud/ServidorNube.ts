/*
 * Answers the HTTP requests and live channels of the program from one local address. A request
 * first meets the failures set for it, then the published page, the file space, and at last the
 * route tables: the open ones without a session, the others after the token is checked. Handlers
 * return a value, which enviar turns into an answer, or throw a Rechazo, which becomes its status
 * and body. Live channels are kept in one set, which the callbacks of Nube go through when rows or
 * sessions of a business change.
 */
import http, { type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { type WebSocket, WebSocketServer } from 'ws'
import { type ArchivoPagina, leerArchivos } from '#host/paginaConstruida'
import { Cobros } from './Cobros'
import { EspacioArchivos } from './EspacioArchivos'
import { Nube, type OpcionesNube, type Sesion } from './Nube'
import { Rechazo } from './Rechazo'
import type { Abiertas, ConSesion, Pedido } from './rutas'
import { rutasAvisos } from './rutasAvisos'
import { rutasAyuda, rutasTelemetria } from './rutasAyuda'
import { rutasCompras } from './rutasCompras'
import { rutasCuenta, rutasLegales } from './rutasCuenta'
import { rutasFacturas } from './rutasFacturas'
import { rutasIa } from './rutasIa'
import { rutasMapas } from './rutasMapas'
import { rutasPersonal, sesionesDe } from './rutasPersonal'
import { rutasInstalacion, rutasRespaldo } from './rutasRespaldo'
import { rutasSat } from './rutasSat'
import { rutasSesion } from './rutasSesion'
import { rutasMedios, rutasSync } from './rutasSync'
import { rutasTerminal } from './rutasTerminal'

/** How the next requests go wrong. */
interface Falla {
  /** As in "POST /v1/sync/subir"; without one all requests. */
  ruta?: string
  /** How often; without a number until `sinFallas`. */
  veces?: number
  /** Milliseconds that the answer takes longer. */
  espera?: number
  /** `{ error }` with this status; a text as body is sent as it is, as a proxy would. */
  estado?: number
  cuerpo?: Record<string, unknown> | string
  /** Never answers, or hangs up. */
  respuesta?: 'ninguna' | 'cortada'
  /** The request is carried out first: only its answer gets lost. */
  trasHacer?: boolean
}

/**
 * The session is the one found at the opening; whether it still exists is asked again in
 * contarSesiones.
 */
interface Canal {
  socket: WebSocket
  sesion: Sesion
  tipo: 'sync' | 'presencia'
}

const abiertas: Abiertas = {
  ...rutasSesion,
  ...rutasLegales,
  ...rutasMedios,
  ...rutasInstalacion,
  ...rutasMapas,
  ...rutasTelemetria,
}
const conSesion: ConSesion = {
  ...rutasSync,
  ...rutasAvisos,
  ...rutasAyuda,
  ...rutasCompras,
  ...rutasCuenta,
  ...rutasFacturas,
  ...rutasIa,
  ...rutasSat,
  ...rutasTerminal,
  ...rutasPersonal,
  ...rutasRespaldo,
}
/** Asked of whoever keeps the accounts, wherever the rows of a business are. */
const DE_CUENTA =
  /^\/v1\/((sesion|sesiones|registro|cuenta|empleados|instalacion|nube-ligera|telemetria|ayuda|app)(\/|$)|legal\/(vigentes|documentos)|catalogo\/sugerido|negocio\/tipo)/
/**
 * A slash must follow the name: /tiendas/abc/v1/sync/subir gives abc, while /tiendas/abc alone
 * doesn't match.
 */
const DE_TIENDA = /^\/tiendas\/([^/]+)(?=\/)/

const MAXIMO = 32 * 1024 * 1024
/**
 * Codes from 4000 to 4999 are left to applications by the WebSocket standard.
 */
const SESION_CERRADA = 4401
const PRIMERO_DE_PNG = 0x89

/** A small stand-in of the cloud, for tests and for trying the signed-in program on one machine. Nothing else. */
export class ServidorNube {
  readonly nube: Nube
  readonly espacio = new EspacioArchivos()
  private fallas: Falla[] = []
  private pagina = new Map<string, ArchivoPagina>()
  private canales = new Set<Canal>()
  /**
   * Has no port of its own: subir hands it a connection once the session is checked.
   */
  private sockets = new WebSocketServer({ noServer: true })
  private servidor = http.createServer((peticion, respuesta) => void this.atender(peticion, respuesta))

  constructor(opciones: OpcionesNube = {}) {
    this.nube = new Nube(opciones)
    // The message carries no rows, only word that there is something to fetch. The session that
    // made the change is left out, since it knows already.
    this.nube.alCambiar = (negocio, familia) => {
      for (const { socket, sesion, tipo } of this.canales)
        if (tipo === 'sync' && sesion.id_negocio === negocio && sesion.familia !== familia)
          socket.send('{"tipo":"sync"}')
    }
    this.nube.alCambiarSesiones = negocio => this.contarSesiones(negocio)
    // The address is put together at each call, because the port is known only once the server
    // listens.
    if (this.conDirecciones) this.nube.direccionDe = negocio => `${this.url}/tiendas/${negocio}`
    this.servidor.on('upgrade', (peticion, socket, resto) => this.subir(peticion, socket, resto))
  }

  private get conDirecciones() {
    return this.nube.almacen.caracter.rarezas.has('direccion')
  }

  /** What is asked, and of which business, where each has an address of its own. */
  private leerUrl({ url: pedida }: IncomingMessage) {
    // The base is there only because URL can't parse a bare path.
    const url = new URL(pedida ?? '/', 'http://nube')
    const [inicio = '', tienda] = DE_TIENDA.exec(url.pathname) ?? []
    // Cuts off the business, so that routes look the same in both forms:
    // /tiendas/abc/v1/sync/subir becomes /v1/sync/subir. Without a match nothing is cut.
    url.pathname = url.pathname.slice(inicio.length)
    return { url, tienda }
  }

  /** Whoever asks in the wrong place is told the right one. */
  private exigirDireccion({ pathname }: URL, tienda: string | undefined, { id_negocio }: Sesion) {
    // Holds only with the trait 'direccion'. The plain address, where tienda is undefined, is then
    // wrong too, except for the account routes.
    if (this.conDirecciones && !DE_CUENTA.test(pathname) && tienda !== id_negocio)
      throw new Rechazo(409, 'celda_incorrecta', { url_api: this.nube.direccionDe(id_negocio) })
  }

  get url() {
    return `http://127.0.0.1:${(this.servidor.address() as AddressInfo).port}`
  }

  escuchar(puerto = 0): Promise<void> {
    // Port 0 lets the system pick a free one. If listening fails, as with a port in use, the
    // promise is rejected.
    return new Promise((cumplir, rechazar) => {
      this.servidor.once('error', rechazar)
      this.servidor.listen(puerto, '127.0.0.1', cumplir)
    })
  }

  async cerrar() {
    // The channels go first: closeAllConnections doesn't reach upgraded sockets, and close would
    // wait for them.
    this.cortarCanales()
    // Emptied before the sockets report their end, so that no close handler counts sessions in a
    // database that is already shut.
    this.canales.clear()
    const cerrado = new Promise(cumplir => this.servidor.close(cumplir))
    this.servidor.closeAllConnections()
    await cerrado
    this.nube.almacen.cerrar()
  }

  /** Serves the program for a browser alone, too, from the same address: there it asks for no leave to speak with us. `version`: as if it were that one. */
  publicar(carpeta: string, { version }: { version?: string } = {}) {
    this.pagina = leerArchivos(carpeta)
    const trabajador = this.pagina.get('/trabajador.js')
    if (trabajador && version)
      trabajador.bytes = Buffer.from(
        trabajador.bytes.toString().replace(/"version":"[^"]*"/, `"version":"${version}"`),
      )
    const mapas = { mapa: './mapas/tile/{z}/{y}/{x}', lugares: './lugares', llegar: './' }
    const direcciones = JSON.stringify({ login: './', storage: './', ...mapas })
    // Put in after the folder is read, so it replaces a file of that name. The relative addresses
    // lead back to this server.
    this.pagina.set('/nube.json', { tipo: 'application/json', bytes: Buffer.from(direcciones), fijo: false })
  }

  fallar(falla: Falla) {
    this.fallas.push(falla)
  }

  sinFallas() {
    this.fallas = []
  }

  /** How a card charge ends: `{ id, estado }`, by itself the latest one and approved. */
  terminarCobro({ id, estado = 'APROBADO', ...datos }: Record<string, unknown> = {}) {
    // Without an id it is the highest one of all businesses. The row also says whose charge it is,
    // which Cobros needs to find it.
    const ultimo = this.nube.almacen.una<{ id: number; id_negocio: string }>(
      'SELECT id, id_negocio FROM cobros WHERE id = coalesce(?, (SELECT max(id) FROM cobros))',
      id === undefined ? null : Number(id),
    )
    if (!ultimo) throw new Rechazo(404, 'no_encontrado')
    return new Cobros(this.nube.almacen, ultimo.id_negocio).terminar(ultimo.id, String(estado), datos)
  }

  /** Drops the live channels, as a lost connection does. */
  cortarCanales() {
    for (const { socket } of this.canales) socket.terminate()
  }

  private async atender(peticion: IncomingMessage, respuesta: ServerResponse) {
    const { url, tienda } = this.leerUrl(peticion)
    const ruta = `${peticion.method} ${url.pathname}`
    // The test routes are spared, or a failure for all requests would also block the one that
    // clears it. Taking a failure counts it, so this happens once per request.
    const falla = ruta.includes(' /prueba/') ? undefined : this.tomarFalla(ruta)
    // A path that ends in a slash means the index file in it: / becomes /index.html.
    const archivo = peticion.method === 'GET' && this.pagina.get(url.pathname.replace(/\/$/, '/index.html'))
    if (archivo && !falla) {
      const { tipo, bytes, fijo } = archivo
      // A fixed file may be kept for a year, 31,536,000 seconds; any other must be checked again
      // before each use.
      const guardar = fijo ? 'public, max-age=31536000, immutable' : 'no-cache'
      respuesta.writeHead(200, { 'content-type': tipo, 'cache-control': guardar }).end(bytes)
      return
    }
    try {
      // Comes before leerCuerpo, because the body is a stream that can be read only once.
      if (await this.espacio.atender(peticion, url, respuesta)) return
      const cuerpo = await leerCuerpo(peticion)
      if (falla?.espera) await new Promise(seguir => setTimeout(seguir, falla.espera))
      const contestar = () => this.contestar(ruta, url, peticion, cuerpo, tienda)
      // Carried out before the answer is spoilt: the change stays, though the client sees a
      // failure.
      const hecho = falla?.trasHacer && contestar()
      if (falla?.respuesta === 'cortada') return void peticion.socket.destroy()
      // The connection stays open until the client gives up or cerrar cuts it.
      if (falla?.respuesta === 'ninguna') return
      if (falla?.estado) return enviar(respuesta, falla.estado, falla.cuerpo ?? {})
      enviar(respuesta, 200, hecho || contestar())
    } catch (error) {
      // Nobody waits any more.
      if (respuesta.destroyed) return
      if (error instanceof Rechazo) return enviar(respuesta, error.estado, error.cuerpo)
      console.error(`${ruta}:`, error)
      enviar(respuesta, 500, { error: 'falla_interna' })
    }
  }

  private tomarFalla(ruta: string): Falla | undefined {
    // The first one added that fits is taken; later ones wait for their turn.
    const falla = this.fallas.find(f => !f.ruta || f.ruta === ruta)
    // With veces at 2 the first request leaves 1, and the second leaves 0 and removes the failure.
    // Without a number it stays.
    if (falla?.veces && --falla.veces === 0) this.fallas.splice(this.fallas.indexOf(falla), 1)
    return falla
  }

  private contestar(
    ruta: string,
    url: URL,
    peticion: IncomingMessage,
    cuerpo: Pedido['cuerpo'],
    tienda?: string,
  ): unknown {
    if (ruta === 'POST /prueba/fallas') return this.fallar(cuerpo as Falla)
    if (ruta === 'DELETE /prueba/fallas') return this.sinFallas()
    if (ruta === 'POST /prueba/cobro') return this.terminarCobro(cuerpo)
    if (ruta === 'GET /prueba/buzon') return { cartas: this.nube.buzon }
    // Answered before routes and tokens, so a program can find out whether the cloud is there
    // without being signed in.
    if (peticion.method === 'HEAD' || url.pathname === '/salud') return { ok: true }
    const pedido: Pedido = {
      nube: this.nube,
      consulta: url.searchParams,
      cuerpo,
      partes: {},
      ip: peticion.socket.remoteAddress ?? '',
      token: (peticion.headers.authorization ?? '').replace(/^Bearer /, ''),
      idempotencia: String(peticion.headers['idempotency-key'] ?? ''),
      enLinea: familia => this.enLinea(familia),
    }
    // Open routes are tried first, so one of them wins over a route with a session that has the
    // same shape.
    const abierta = hallar(abiertas, ruta)
    if (abierta) return abierta.hacer({ ...pedido, partes: abierta.partes })
    const cerrada = hallar(conSesion, ruta)
    // Thrown before the token is looked at: an unknown path gives 404 even to somebody signed out.
    if (!cerrada) throw new Rechazo(404, 'ruta_no_encontrada')
    const sesion = this.nube.entrar(pedido.token)
    this.exigirDireccion(url, tienda, sesion)
    return cerrada.hacer({ ...pedido, partes: cerrada.partes }, sesion)
  }

  private subir(peticion: IncomingMessage, socket: Duplex, resto: Buffer) {
    const { url, tienda } = this.leerUrl(peticion)
    const tipos: Record<string, Canal['tipo']> = {
      '/v1/sync/vivo': 'sync',
      '/v1/sesiones/presencia-ws': 'presencia',
    }
    // Undefined for an unknown path, but that is told only after the session is checked, so a bad
    // token gets its refusal first.
    const tipo = tipos[url.pathname]
    let sesion: Sesion
    try {
      sesion = this.nube.entrar(url.searchParams.get('acceso') ?? '')
      this.exigirDireccion(url, tienda, sesion)
    } catch {
      // A browser isn't told why a line was refused: it opens, and ends with the reason.
      if (peticion.headers.origin)
        return this.sockets.handleUpgrade(peticion, socket, resto, ws => ws.close(SESION_CERRADA))
      return void socket.end('HTTP/1.1 401 Unauthorized\r\nconnection: close\r\ncontent-length: 0\r\n\r\n')
    }
    if (!tipo)
      return void socket.end('HTTP/1.1 404 Not Found\r\nconnection: close\r\ncontent-length: 0\r\n\r\n')
    this.sockets.handleUpgrade(peticion, socket, resto, ws => {
      const canal = { socket: ws, sesion, tipo }
      // Added before the count below, so that the new channel also gets the list and is shown as
      // present in it.
      this.canales.add(canal)
      ws.on('error', () => ws.terminate())
      // What the message says doesn't matter: any one marks the session as active now.
      ws.on('message', () =>
        this.nube.almacen.hacer(
          'UPDATE sesiones SET actividad = ? WHERE familia = ?',
          this.nube.reloj(),
          sesion.familia,
        ),
      )
      ws.on('close', () => {
        // delete gives false when the set was emptied by cerrar, and then nobody is counted.
        if (this.canales.delete(canal) && tipo === 'presencia') this.contarSesiones(sesion.id_negocio)
      })
      if (tipo === 'presencia') this.contarSesiones(sesion.id_negocio)
    })
  }

  private enLinea(familia: string) {
    // Only a presence channel makes somebody present; one for sync alone doesn't.
    return [...this.canales].some(({ sesion, tipo }) => tipo === 'presencia' && sesion.familia === familia)
  }

  /** Who was signed out hears nothing any more; the others hear who is here. */
  private contarSesiones(negocio: string) {
    for (const { socket, sesion, tipo } of this.canales) {
      if (sesion.id_negocio !== negocio) continue
      // No session is found after signing out or after leaving the staff. Either kind of channel
      // is then closed.
      if (!this.nube.sesion(sesion.familia)) socket.close(SESION_CERRADA)
      else if (tipo === 'presencia') {
        // Worked out anew for each receiver, since the list is made from the view of the
        // receiver's own session.
        const sesiones = sesionesDe(this.nube, negocio, sesion.familia, familia => this.enLinea(familia))
        socket.send(JSON.stringify({ tipo: 'sesiones', sesiones }))
      }
    }
  }
}

/** The route that fits, with what stands at its ":x". */
function hallar<T>(rutas: Record<string, T>, pedida: string) {
  // The method is part of the first piece. A route "GET /x/:id" fits "GET /x/7" and gives { id:
  // '7' }.
  const trozos = pedida.split('/')
  for (const [ruta, hacer] of Object.entries(rutas)) {
    const esperados = ruta.split('/')
    const partes: Record<string, string> = {}
    const igual = (esperado: string, i: number) => {
      if (!esperado.startsWith(':')) return esperado === trozos[i]
      // Decoded only after the split, so an encoded slash stays inside its piece.
      partes[esperado.slice(1)] = decodeURIComponent(trozos[i]!)
      return true
    }
    // The lengths are compared first, so that no piece is missing when they are matched one by
    // one. The first route that fits wins.
    if (esperados.length === trozos.length && esperados.every(igual)) return { hacer, partes }
  }
  return undefined
}

/** Of a form: the files that came under each name. */
async function leerFormulario(cuerpo: Buffer, tipo: string): Promise<Record<string, unknown>> {
  const formulario = await new Response(new Uint8Array(cuerpo), {
    headers: { 'content-type': tipo },
  }).formData()
  // A name that came several times is listed once, and its value is an array even for a single
  // entry.
  return Object.fromEntries(
    [...new Set(formulario.keys())].map(nombre => [nombre, formulario.getAll(nombre)]),
  )
}

async function leerCuerpo(peticion: IncomingMessage): Promise<Record<string, unknown>> {
  const partes: Buffer[] = []
  let bytes = 0
  for await (const parte of peticion) {
    bytes += parte.length
    // Counted while reading, so a body that is too large is refused before all of it is held in
    // memory.
    if (bytes > MAXIMO) throw new Rechazo(413, 'cuerpo_grande')
    partes.push(parte)
  }
  const tipo = peticion.headers['content-type'] ?? ''
  if (tipo.startsWith('multipart/form-data')) return leerFormulario(Buffer.concat(partes), tipo)
  const texto = Buffer.concat(partes).toString()
  // No body becomes an empty object, so handlers can look for fields without asking whether there
  // is one.
  if (!texto) return {}
  if (tipo.startsWith('application/x-www-form-urlencoded'))
    return Object.fromEntries(new URLSearchParams(texto))
  try {
    const valor = JSON.parse(texto)
    // Only an object passes. A list, a number or null is valid JSON but ends in the same 400 as
    // broken text.
    if (valor && typeof valor === 'object' && !Array.isArray(valor)) return valor
  } catch {}
  throw new Rechazo(400, 'datos_invalidos', { mensaje: 'No es JSON' })
}

function enviar(respuesta: ServerResponse, estado: number, cuerpo: unknown) {
  // A handler that returns a URL sends the browser there.
  if (cuerpo instanceof URL) return respuesta.writeHead(302, { location: cuerpo.href }).end()
  // Images are told apart by their first byte: 0x89 opens a PNG, and everything else goes out as
  // JPEG.
  const tipo = Buffer.isBuffer(cuerpo)
    ? cuerpo[0] === PRIMERO_DE_PNG
      ? 'image/png'
      : 'image/jpeg'
    : `${typeof cuerpo === 'string' ? 'text/html' : 'application/json'}; charset=utf-8`
  // A handler that returns nothing is answered with {}, which is still JSON for the reader.
  const bytes = Buffer.isBuffer(cuerpo) || typeof cuerpo === 'string' ? cuerpo : JSON.stringify(cuerpo ?? {})
  respuesta.writeHead(estado, { 'content-type': tipo }).end(bytes)
}
