import { type ErrorPlano, revivirError } from '../host/mensajes'
import type { MotorSqlite } from '../node/sqlite/MotorSqlite'
import type { FilasLeidas } from './enBloques'

/** What the thread does: the engine's methods, but rows come packed. */
export type MetodosBases = Omit<MotorSqlite, 'iterar' | 'lote' | 'alDanarse'> & {
  iterar(...args: Parameters<MotorSqlite['iterar']>): FilasLeidas
  lote(...args: Parameters<MotorSqlite['lote']>): FilasLeidas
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
