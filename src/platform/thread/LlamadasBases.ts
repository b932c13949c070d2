import { type ErrorPlano, revivirError } from '../host/mensajes'
import type { MotorSqlite } from '../node/sqlite/MotorSqlite'
import type { FilasLeidas } from './enBloques'

/** These answer with rows, which come packed. */
export const CON_FILAS = ['iterar', 'iterarAparte', 'lote'] as const
type ConFilas = (typeof CON_FILAS)[number]

/** What the thread does: the engine's methods. */
export type MetodosBases = Omit<MotorSqlite, ConFilas | 'alDanarse'> & {
  [M in ConFilas]: (...args: Parameters<MotorSqlite[M]>) => FilasLeidas
}

export interface PedidoHilo {
  numero: number
  metodo: keyof MetodosBases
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

/** Calls to the thread that holds the databases, each known by its number until it is answered. */
export class LlamadasBases {
  private esperas = new Map<number, { cumplir(valor: unknown): void; rechazar(error: Error): void }>()
  private numeros = 0

  constructor(private enviar: (pedido: PedidoHilo) => void) {}

  llamar<M extends keyof MetodosBases>(metodo: M, ...args: Parameters<MetodosBases[M]>) {
    return new Promise<unknown>((cumplir, rechazar) => {
      const numero = ++this.numeros
      this.esperas.set(numero, { cumplir, rechazar })
      this.enviar({ numero, metodo, args })
    }) as Promise<Awaited<ReturnType<MetodosBases[M]>>>
  }

  responder({ numero, valor, error }: RespuestaHilo) {
    const espera = this.esperas.get(numero)
    this.esperas.delete(numero)
    if (error) espera?.rechazar(revivirError(error))
    else espera?.cumplir(valor)
  }
}
