import { type BirpcReturn, createBirpc } from 'birpc'
import type { FilaSql } from '../BaseSqlite'
import { Canal } from './Canal'
import type { Descarga, FuncionesAnfitrion, FuncionesPagina } from './FuncionesAnfitrion'
import { leerBloques } from './filasEnBloques'
import { desempaquetar, empaquetarMensaje, type Mensaje, revivirMensaje } from './mensajes'
import { cierres, type Saludo } from './saludo'

/** `detenida`: the host is gone; `ocupada`: another window took over; `rechazada`: the secret isn't of this run. */
export type EstadoConexion = 'conectando' | 'conectada' | 'detenida' | 'ocupada' | 'rechazada'

export interface OpcionesConexion {
  /** Address of the host, as in "http://127.0.0.1:4000". */
  origen: string
  llave: string
  /** The browser's tab. */
  ventana?: string
  /** Opened on purpose: takes over from another window. */
  relevar?: boolean
  /** With the secret that leads in again. */
  alCambiarEstado?: (estado: EstadoConexion, llave: string) => void
  WebSocket?: typeof WebSocket
}

const sinConexion = 'Se perdió la conexión con Tiendora en este equipo.'
const esperas = [0, 100, 200, 400, 800, 1500, 3000, 5000]

/** One page's line to the host. A socket that drops comes back without losing or repeating a call. */
export class ConexionAnfitrion {
  readonly llamar: BirpcReturn<FuncionesAnfitrion, FuncionesPagina>
  /** The secret of this run; whoever came with a one-time ticket learns it here. */
  llave: string

  private pagina = crypto.randomUUID()
  private canal = new Canal(datos => this.recibir(revivirMensaje(desempaquetar(datos) as Mensaje)))
  private recibir: (mensaje: Mensaje) => void = () => {}
  private intentos = 0
  private socket?: WebSocket

  constructor(
    private opciones: OpcionesConexion,
    funciones: FuncionesPagina,
  ) {
    this.llave = opciones.llave
    this.llamar = createBirpc<FuncionesAnfitrion, FuncionesPagina>(funciones, {
      post: mensaje => this.canal.enviar(empaquetarMensaje(mensaje)),
      on: recibir => {
        this.recibir = recibir
      },
      timeout: -1,
    })
    this.conectar()
  }

  /** The rows of a long answer, as they arrive. */
  async *descargar({ descarga }: Descarga): AsyncGenerator<FilaSql[]> {
    const headers = { authorization: `Bearer ${this.llave}` }
    const control = new AbortController()
    const { signal } = control
    try {
      const respuesta = await fetch(`${this.opciones.origen}/descargas/${descarga}`, { headers, signal })
      if (!respuesta.ok || !respuesta.body) throw new Error(`HTTP ${respuesta.status}`)
      yield* leerBloques(respuesta.body)
    } catch (cause) {
      throw new Error(sinConexion, { cause })
    } finally {
      // Whoever has enough of it ends it.
      control.abort()
    }
  }

  /** The page leaves: what it already asked for is still done. */
  cerrar() {
    this.llamar.$close(new Error(sinConexion))
    this.socket?.close(cierres.adios)
  }

  private conectar() {
    const { origen, ventana = '', relevar, WebSocket: Socket = WebSocket } = this.opciones
    const recibidos = String(this.canal.recibidos)
    const datos = new URLSearchParams({ pagina: this.pagina, ventana, recibidos })
    if (relevar) datos.set('relevar', '')
    const socket = new Socket(`${origen.replace(/^http/, 'ws')}/anfitrion?${datos}`, [
      'tiendora',
      this.llave.replace(/[^\w-]/g, '') || 'sin-llave',
    ])
    this.socket = socket
    socket.binaryType = 'arraybuffer'
    socket.onmessage = ({ data }) => {
      const { llave, recibidos } = JSON.parse(data) as Saludo
      this.llave = llave
      this.intentos = 0
      socket.onmessage = e => this.canal.recibir(typeof e.data === 'string' ? e.data : new Uint8Array(e.data))
      // Who was let in by a ticket has used it up with the first thing he says: the secret is kept before that.
      this.opciones.alCambiarEstado?.('conectada', llave)
      this.canal.conectar(trama => socket.send(trama), recibidos)
    }
    // What went wrong shows in the closing, which always follows.
    socket.onerror = () => {}
    socket.onclose = ({ code }) => {
      this.canal.desconectar()
      if (code === cierres.llave) return this.terminar('rechazada')
      if (code === cierres.otraVentana) return this.terminar('ocupada')
      const espera = code === cierres.detenido ? undefined : esperas[this.intentos++]
      if (espera === undefined || this.llamar.$closed) return this.terminar('detenida')
      this.opciones.alCambiarEstado?.('conectando', this.llave)
      setTimeout(() => this.conectar(), espera)
    }
  }

  private terminar(estado: EstadoConexion) {
    if (this.llamar.$closed) return
    this.llamar.$close(new Error(sinConexion))
    this.opciones.alCambiarEstado?.(estado, this.llave)
  }
}
