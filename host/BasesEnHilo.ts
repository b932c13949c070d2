import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import { crearTurno } from '#platform/crearTurno'
import { type ErrorPlano, revivirError } from '#platform/host/mensajes'
import type { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import type { FilasLeidas } from './enBloques'

const archivoDeHilo = (nombre: string) => fileURLToPath(new URL(`./${nombre}.js`, import.meta.url))

/** What a thread of its own does for each call. */
export type Copias = Pick<MotorSqlite, 'copiar' | 'duplicar'>

/** What the thread does: the engine's methods, but rows come packed. */
type Metodos = Omit<MotorSqlite, 'iterar' | 'lote' | keyof Copias | 'alDanarse'> & {
  iterar(...args: Parameters<MotorSqlite['iterar']>): FilasLeidas
  lote(...args: Parameters<MotorSqlite['lote']>): FilasLeidas
}

export interface PedidoHilo {
  numero: number
  metodo: keyof Metodos
  args: unknown[]
}

export interface RespuestaHilo {
  numero: number
  valor?: unknown
  error?: ErrorPlano
}

/** What the thread says without being asked. */
export interface AvisoHilo {
  danada: string
}

/** The database engine in a thread of its own: a long query or a slow disk never holds up the socket. */
export class BasesEnHilo {
  private hilo: Worker
  private esperas = new Map<number, { cumplir(valor: unknown): void; rechazar(error: Error): void }>()
  private numeros = 0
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
      else this.alResponder(mensaje)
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

  llamar<M extends keyof Metodos>(metodo: M, ...args: Parameters<Metodos[M]>) {
    return new Promise<unknown>((cumplir, rechazar) => {
      const numero = ++this.numeros
      this.esperas.set(numero, { cumplir, rechazar })
      this.hilo.postMessage({ numero, metodo, args } satisfies PedidoHilo)
    }) as Promise<ReturnType<Metodos[M]>>
  }

  /** Ends what is under way, then closes every file. */
  async cerrar() {
    await this.llamar('cerrarTodo')
    await this.hilo.terminate()
  }

  private alResponder({ numero, valor, error }: RespuestaHilo) {
    const espera = this.esperas.get(numero)
    this.esperas.delete(numero)
    if (error) espera?.rechazar(revivirError(error))
    else espera?.cumplir(valor)
  }
}
