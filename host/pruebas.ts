/*
 * Puts a real host in front of a test's ports, so that a page can be tried over the network path
 * instead of against the ports directly. One function builds the server with its own databases,
 * another makes a socket class that states a fixed origin, and the last starts the server,
 * connects to it and mixes the remote ports with the local ones. The caller has to run the
 * returned closing function when done.
 */
import { WebSocket } from 'ws'
import { conectarPuertos } from '#platform/host/conectarPuertos'
import { MaquinaNode } from '#platform/node/MaquinaNode'
import type { PlataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import type { Plataforma } from '#platform/Plataforma'
import { enBloques } from '#platform/thread/enBloques'
import { CON_FILAS } from '#platform/thread/LlamadasBases'
import { Descargas } from './Descargas'
import { PantallasCliente } from './PantallasCliente'
import { Servidor } from './Servidor'
import type { Recursos } from './SesionPagina'

/** A host in front of these ports; its own databases need no thread. */
export function anfitrionDePrueba(puertos: PlataformaDePrueba) {
  const motor = new MotorSqlite(`${puertos.carpeta}/otras`, { durable: false })
  const bases = {
    // Stands in for the databases' caller by running the method in this process. Methods listed in
    // CON_FILAS have their rows put into blocks; other results go back as they are.
    llamar: async (metodo: 'iterar', ...args: Parameters<MotorSqlite['iterar']>) => {
      const valor = motor[metodo](...args)
      return CON_FILAS.includes(metodo) ? enBloques(valor) : valor
    },
  } as unknown as Recursos['bases']
  const recursos: Recursos = {
    ...puertos,
    bases,
    maquina: new MaquinaNode(),
    descargas: new Descargas(),
    pantallas: new PantallasCliente(),
  }
  return { motor, servidor: new Servidor(recursos, (_, respuesta) => respuesta.end('la página')) }
}

/** A browser tells where a page came from; it doesn't let the page choose. */
export const socketDe = (origin: string, alAbrir: (socket: WebSocket) => void = () => {}) =>
  class extends WebSocket {
    constructor(url: string, protocolos: string[]) {
      // The origin comes from the enclosing function, since the standard constructor has only an
      // address and protocols.
      super(url, protocolos, { origin })
      // Runs while the socket is still connecting, so a callback that wants to send has to wait
      // for its open event.
      alAbrir(this)
    }
  } as unknown as typeof globalThis.WebSocket

/** What a page gets of such a host. The shop's databases are at hand without it. */
export async function conAnfitrion(puertos: PlataformaDePrueba) {
  const { servidor, motor } = anfitrionDePrueba(puertos)
  await servidor.escuchar()
  const { origen, llave } = servidor
  const remotos = await conectarPuertos({ origen, llave, relevar: true, WebSocket: socketDe(origen) })
  const { acceso, secretos, http, nube, servidorHttp } = remotos
  // The order matters: the remote ports come last and replace the local ones of the same name.
  const pagina: Plataforma = { ...puertos, acceso, secretos, http, nube, servidorHttp }
  const cerrar = async () => {
    // The server stops before the databases that it answers from are closed.
    await servidor.cerrar()
    motor.cerrarTodo()
  }
  return { pagina, cerrar }
}
