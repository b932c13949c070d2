import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import { type ErrorPlano, revivirError } from '#platform/anfitrion/mensajes'
import type { MotorSqlite } from '#platform/node/MotorSqlite'
import type { FilasLeidas } from './enBloques'

/** What the thread does: the engine's methods, but rows come packed. */
type Metodos = Omit<MotorSqlite, 'iterar'> & {
  iterar(...args: Parameters<MotorSqlite['iterar']>): FilasLeidas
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

/** The database engine in a thread of its own: a long query or a slow disk never holds up the socket. */
export class BasesEnHilo {
  private hilo: Worker
  private esperas = new Map<number, { cumplir(valor: unknown): void; rechazar(error: Error): void }>()
  private numeros = 0

  /** `alMorir`: the thread ended by itself, which only a fault like full memory brings about. */
  constructor(carpeta: string, alMorir: (error: Error) => void) {
    const archivo = fileURLToPath(new URL('./hiloBases.js', import.meta.url))
    this.hilo = new Worker(archivo, { workerData: carpeta })
    this.hilo.on('message', (respuesta: RespuestaHilo) => this.alResponder(respuesta))
    this.hilo.on('error', alMorir)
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
