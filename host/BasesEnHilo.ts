import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import { crearTurno } from '#platform/crearTurno'
import { revivirError } from '#platform/host/mensajes'
import type { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { type AvisoHilo, LlamadasBases, type RespuestaHilo } from '#platform/thread/LlamadasBases'

const archivoDeHilo = (nombre: string) => fileURLToPath(new URL(`./${nombre}.js`, import.meta.url))

/** What a thread of its own does for each call. */
export type Copias = Pick<MotorSqlite, 'copiar' | 'duplicar'>

/** The database engine in a thread of its own: a long query or a slow disk never holds up the socket. */
export class BasesEnHilo {
  private hilo: Worker
  private llamadas = new LlamadasBases(pedido => this.hilo.postMessage(pedido))
  llamar = this.llamadas.llamar.bind(this.llamadas) as LlamadasBases['llamar']
  private copiaEnTurno = crearTurno()
  /** Something in that file couldn't be read. */
  alDanarse: (archivo: string) => void = () => {}

  /** `alMorir`: the thread ended by itself, which only a fault like full memory brings about. */
  constructor(
    private carpeta: string,
    alMorir: (error: Error) => void,
  ) {
    this.hilo = new Worker(archivoDeHilo('hiloBases'), { workerData: carpeta })
    this.hilo.on('message', (mensaje: RespuestaHilo | AvisoHilo) => {
      if ('danada' in mensaje) this.alDanarse(mensaje.danada)
      else this.llamadas.responder(mensaje)
    })
    this.hilo.on('error', alMorir)
  }

  copiar(archivo: string) {
    return this.enOtroHilo('copiar', archivo)
  }

  duplicar(origen: string, destino: string) {
    return this.enOtroHilo('duplicar', origen, destino)
  }

  /** Copying and checking a large shop takes a while. */
  private enOtroHilo<M extends keyof Copias>(
    metodo: M,
    ...args: Parameters<Copias[M]>
  ): ReturnType<Copias[M]> {
    return this.copiaEnTurno(async () => {
      const workerData = { carpeta: this.carpeta, metodo, args }
      const hilo = new Worker(archivoDeHilo('hiloCopias'), { workerData })
      const { valor, error } = await new Promise<Omit<RespuestaHilo, 'numero'>>((cumplir, rechazar) =>
        hilo.once('message', cumplir).once('error', rechazar),
      )
      if (error) throw revivirError(error)
      return valor
    }) as ReturnType<Copias[M]>
  }

  /** Ends what is under way, then closes every file. */
  async cerrar() {
    await this.llamar('cerrarTodo')
    await this.hilo.terminate()
  }
}
