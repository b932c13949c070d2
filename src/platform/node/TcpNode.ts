/*
 * Opens TCP connections and wraps each one as a line that can be read, written and closed.
 * Connecting ends in a ready line or in an error naming host and port. From then on whatever
 * arrives, and the end of the connection too, goes into a buffer that the reader empties at its
 * own pace.
 */
import net from 'node:net'
import { BytesRecibidos } from '../BytesRecibidos'
import type { Linea } from '../Linea'
import type { Tcp } from '../Tcp'
import { motivoDeRed } from './motivoDeRed'

const MS_PARA_CERRAR = 5000
/** A printer without paper takes nothing more. */
const MS_PARA_RECIBIR = 30_000

/** Plain sockets of this machine. */
export class TcpNode implements Tcp {
  conectar(host: string, puerto: number, limiteMs: number): Promise<Linea> {
    return new Promise((cumplir, rechazar) => {
      const socket = net.connect({ host, port: puerto })
      const fallar = (motivo: string) => {
        socket.destroy()
        rechazar(new Error(`${host}:${puerto} ${motivo}.`))
      }
      socket.setTimeout(limiteMs, () => fallar('no responde'))
      socket.once('error', (error: NodeJS.ErrnoException) =>
        fallar(motivoDeRed(error) ?? `no responde (${error.message})`),
      )
      socket.once('connect', () => {
        // The limit was for connecting; left on, it would destroy a line that is merely quiet.
        socket.setTimeout(0)
        socket.setNoDelay()
        // From here `lineaTcp` listens for errors itself; with no listener at all, one would end
        // the process.
        socket.removeAllListeners('error')
        cumplir(lineaTcp(socket, `${host}:${puerto}`))
      })
    })
  }
}

function lineaTcp(socket: net.Socket, equipo: string): Linea {
  const recibidos = new BytesRecibidos()
  // Taken also where nobody reads it: the line couldn't end otherwise.
  socket.on('data', parte => recibidos.llegar(new Uint8Array(parte)))
  socket.on('error', () => recibidos.terminar(new Error(`Se perdió la conexión con ${equipo}.`)))
  socket.on('close', () => recibidos.terminar())
  return {
    recibir: () => recibidos.recibir(),
    escribir: bytes =>
      new Promise((cumplir, rechazar) => {
        // Read only when the write fails: the clock changes it before destroying the socket.
        let motivo = 'Se perdió la conexión con el equipo de la red.'
        if (socket.destroyed) return rechazar(new Error(motivo))
        const reloj = setTimeout(() => {
          motivo = 'El equipo de la red dejó de recibir datos.'
          socket.destroy()
        }, MS_PARA_RECIBIR)
        socket.write(bytes, error => {
          clearTimeout(reloj)
          if (error) rechazar(new Error(motivo))
          else cumplir()
        })
      }),
    cerrar: () =>
      new Promise(cumplir => {
        // Its `close` may already have passed, and waiting for it would never end.
        if (socket.destroyed) return cumplir()
        const reloj = setTimeout(() => socket.destroy(), MS_PARA_CERRAR)
        socket.once('close', () => {
          clearTimeout(reloj)
          cumplir()
        })
        socket.end()
      }),
  }
}
