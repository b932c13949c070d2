/*
 * Answers HTTP requests that carry the right key with JSON, and lists this machine's external IPv4
 * addresses. A request first passes the key check; then its body is read, and method, path, query
 * and body go to the handler that the caller supplied. One key checker serves all requests of a
 * listening server and keeps a queue for each sender address. A failure after the key check
 * becomes a 500 answer with its message.
 */
import { createHash, timingSafeEqual } from 'node:crypto'
import http, { type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import os from 'node:os'
import { setTimeout as esperar } from 'node:timers/promises'
import { crearTurno } from '../crearTurno'
import type { ContestacionHttp, OpcionesServidorHttp, ServidorAbierto, ServidorHttp } from '../ServidorHttp'

const BYTES_MAXIMOS = 32 * 1024 * 1024
const MS_PARA_CONTESTAR = 30_000
const MS_POR_FALLO = 1000
const EN_FILA = 20

const motivos: Record<string, string> = {
  EADDRINUSE: 'otro programa lo usa',
  EACCES: 'el sistema no lo permite',
}

/** Plain HTTP on all interfaces of this machine. */
export class ServidorHttpNode implements ServidorHttp {
  escuchar(opciones: OpcionesServidorHttp): Promise<ServidorAbierto> {
    const puerta = new Puerta(opciones.llave.valor)
    const servidor = http.createServer(
      (peticion, respuesta) => void atender(opciones, puerta, peticion, respuesta),
    )
    return new Promise((cumplir, rechazar) => {
      servidor.once('error', (error: NodeJS.ErrnoException) =>
        rechazar(new Error(motivos[error.code ?? ''] ?? error.message)),
      )
      servidor.listen(opciones.puerto, '0.0.0.0', () => {
        // The promise is about to settle and the listener above fires only once; without this one
        // a later server error would end the process.
        servidor.on('error', () => {})
        // Read back from the server, because with port 0 the system picks one.
        const { port } = servidor.address() as AddressInfo
        cumplir({
          puerto: port,
          // `close` waits for connections that are still busy, so they are cut as well; answers
          // under way are lost with them.
          cerrar: () =>
            new Promise(cerrado => {
              servidor.close(() => cerrado())
              servidor.closeAllConnections()
            }),
        })
      })
    })
  }

  async direcciones() {
    const todas = Object.values(os.networkInterfaces()).flat()
    const propias = todas.flatMap(d => (d?.family === 'IPv4' && !d.internal ? d.address : []))
    return [...new Set(propias)]
  }
}

/** Looks at keys one after the other, of each address by itself: a wrong one costs its sender a pause, so guessing takes years. */
class Puerta {
  private readonly filas = new Map<string, { enTurno: ReturnType<typeof crearTurno>; esperan: number }>()

  constructor(private readonly llave: string) {}

  async abre(dada: string, direccion: string): Promise<boolean> {
    const fila = this.filas.get(direccion) ?? { enTurno: crearTurno(), esperan: 0 }
    // An empty key of our own opens for nobody. A sender with 20 checks pending is refused at
    // once, without a pause or a place in the queue.
    if (!this.llave || fila.esperan >= EN_FILA) return false
    this.filas.set(direccion, fila)
    // Counted before anything is awaited, so that simultaneous requests see each other. Three
    // wrong keys sent together from one address are answered after about one, two and three
    // seconds.
    fila.esperan++
    try {
      return await fila.enTurno(async () => {
        const buena = iguales(dada, this.llave)
        if (!buena) await esperar(MS_POR_FALLO)
        return buena
      })
    } finally {
      // The last one out removes the row, so the map holds only addresses with checks pending.
      if (--fila.esperan === 0) this.filas.delete(direccion)
    }
  }
}

async function atender(
  { llave, atender }: OpcionesServidorHttp,
  puerta: Puerta,
  peticion: IncomingMessage,
  respuesta: ServerResponse,
) {
  const contestar = ({ estado, cuerpo }: ContestacionHttp) => {
    // The sender may have hung up during the pause or while the handler worked.
    if (respuesta.destroyed) return
    respuesta.writeHead(estado, { 'content-type': 'application/json; charset=utf-8' })
    respuesta.end(JSON.stringify(cuerpo))
  }
  const dada = String(peticion.headers[llave.encabezado.toLowerCase()] ?? '').trim()
  // The key comes before the body, so a refused sender's data is never gathered in memory.
  if (!(await puerta.abre(dada, peticion.socket.remoteAddress ?? ''))) {
    peticion.unpipe()
    respuesta.setHeader('connection', 'close')
    return contestar(llave.negada)
  }
  let limite: NodeJS.Timeout | undefined
  try {
    const cuerpo = await leerCuerpo(peticion)
    const url = new URL(`http://x${peticion.url ?? '/'}`)
    // The clock starts once the body has arrived, so a slow upload doesn't count. When it wins the
    // race the sender gets the error, but the handler itself isn't stopped.
    const espera = new Promise<never>((_, rechazar) => {
      limite = setTimeout(() => rechazar(new Error('Tiendora no contesta en este equipo')), MS_PARA_CONTESTAR)
    })
    const consulta = Object.fromEntries(url.searchParams)
    const datos = { metodo: peticion.method ?? '', ruta: url.pathname, consulta, cuerpo }
    contestar(await Promise.race([atender(datos), espera]))
  } catch (error) {
    contestar({
      estado: 500,
      cuerpo: { ok: false, error: error instanceof Error ? error.message : String(error) },
    })
  } finally {
    clearTimeout(limite)
  }
}

async function leerCuerpo(peticion: IncomingMessage): Promise<string> {
  const partes: Buffer[] = []
  let bytes = 0
  for await (const parte of peticion as AsyncIterable<Buffer>) {
    // Counted as the pieces arrive and before each is kept, so memory stays bounded; exactly 32
    // MiB still passes.
    bytes += parte.length
    if (bytes > BYTES_MAXIMOS) throw new Error('Demasiados datos en una sola solicitud')
    partes.push(parte)
  }
  // Decoded only once joined, since a piece may end in the middle of a character.
  return Buffer.concat(partes).toString('utf8')
}

/** Of equal length, so that the time it takes tells nothing. */
const iguales = (a: string, b: string) => {
  // timingSafeEqual throws on different lengths, and a digest has 32 bytes whatever the length of
  // its text.
  const [x, y] = [a, b].map(texto => createHash('sha256').update(texto).digest())
  return timingSafeEqual(x!, y!)
}
