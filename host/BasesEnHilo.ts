import { fileURLToPath } from 'node:url'
import { Worker } from 'node:worker_threads'
import { type ErrorPlano, revivirError } from '#platform/anfitrion/mensajes'
import type { FilaSql } from '#platform/BaseSqlite'
import type { MotorSqlite } from '#platform/node/MotorSqlite'

export type MetodoMotor = keyof MotorSqlite

export interface PedidoHilo {
  numero: number
  metodo: MetodoMotor
  args: unknown[]
}

export type RespuestaHilo = { numero: number } & (
  | { valor: unknown }
  | { error: ErrorPlano }
  | { bloque: Uint8Array<ArrayBuffer> }
)

interface Espera {
  cumplir(valor: unknown): void
  rechazar(error: Error): void
  alBloque?(bloque: Uint8Array<ArrayBuffer>): void
}

/** The database engine in a thread of its own: a long query or a slow disk never holds up the socket. */
export class BasesEnHilo {
  private hilo: Worker
  private esperas = new Map<number, Espera>()
  private numeros = 0

  /** `alMorir`: the thread ended by itself, which only a fault like full memory brings about. */
  constructor(carpeta: string, alMorir: (error: Error) => void) {
    const archivo = fileURLToPath(new URL('./hiloBases.js', import.meta.url))
    this.hilo = new Worker(archivo, { workerData: carpeta })
    this.hilo.on('message', (respuesta: RespuestaHilo) => this.alResponder(respuesta))
    this.hilo.on('error', alMorir)
  }

  llamar<M extends MetodoMotor>(metodo: M, ...args: Parameters<MotorSqlite[M]>) {
    return this.pedir({ metodo, args }) as Promise<ReturnType<MotorSqlite[M]>>
  }

  /** Many rows go to `alBloque`, packed for the page, and nothing is left for the answer. */
  recorrer(
    args: Parameters<MotorSqlite['recorrer']>,
    alBloque: Espera['alBloque'],
  ): Promise<FilaSql[] | undefined> {
    return this.pedir({ metodo: 'recorrer', args }, alBloque) as Promise<FilaSql[] | undefined>
  }

  /** Ends what is under way, then closes every file. */
  async cerrar() {
    await this.llamar('cerrarTodo')
    await this.hilo.terminate()
  }

  private pedir(pedido: Omit<PedidoHilo, 'numero'>, alBloque?: Espera['alBloque']) {
    return new Promise<unknown>((cumplir, rechazar) => {
      const numero = ++this.numeros
      this.esperas.set(numero, { cumplir, rechazar, alBloque })
      this.hilo.postMessage({ numero, ...pedido })
    })
  }

  private alResponder(respuesta: RespuestaHilo) {
    const espera = this.esperas.get(respuesta.numero)
    if ('bloque' in respuesta) {
      espera?.alBloque?.(respuesta.bloque)
      return
    }
    this.esperas.delete(respuesta.numero)
    if ('error' in respuesta) espera?.rechazar(revivirError(respuesta.error))
    else espera?.cumplir(respuesta.valor)
  }
}
