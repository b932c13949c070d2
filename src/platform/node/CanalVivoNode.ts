import { WebSocket } from 'ws'
import type { CanalVivo } from '../PuertoNube'

const MS_PARA_ABRIR = 15_000
const MS_ENTRE_LATIDOS = 30_000

/** A WebSocket that is read like a queue. A line that went dead without a word ends at its second missed beat. */
export function abrirCanalNode(url: string): Promise<CanalVivo> {
  return new Promise((cumplir, rechazar) => {
    const socket = new WebSocket(url, { handshakeTimeout: MS_PARA_ABRIR })
    const llegados: string[] = []
    let espera: ((texto?: string) => void) | undefined
    let vivo = true
    const latidos = setInterval(() => {
      if (!vivo) return socket.terminate()
      vivo = false
      socket.ping()
    }, MS_ENTRE_LATIDOS)
    socket.on('pong', () => {
      vivo = true
    })
    socket.on('message', dato => {
      vivo = true
      if (espera) espera(String(dato))
      else llegados.push(String(dato))
      espera = undefined
    })
    socket.on('close', () => {
      clearInterval(latidos)
      espera?.()
    })
    socket.on('error', rechazar)
    socket.once('open', () =>
      cumplir({
        recibir: async () => {
          if (llegados.length || socket.readyState !== socket.OPEN) return llegados.shift()
          return new Promise<string | undefined>(llegar => {
            espera = llegar
          })
        },
        enviar: texto =>
          new Promise((listo, fallo) => socket.send(texto, error => (error ? fallo(error) : listo()))),
        cerrar: async () => socket.terminate(),
      }),
    )
  })
}
