/*
 * Runs one request against the engine and answers under the same number, with a value, packed rows
 * or a flattened error.
 */
import type { FilaSql } from '../BaseSqlite'
import { aplanarError } from '../host/mensajes'
import type { MotorSqlite } from '../node/sqlite/MotorSqlite'
import { enBloques } from './enBloques'
import { CON_FILAS, type PedidoHilo, type RespuestaHilo } from './LlamadasBases'

type Responder = (respuesta: RespuestaHilo, mover?: ArrayBuffer[]) => void

/** In the thread that holds the databases: does what was asked for, at once where it takes no waiting. */
export function atenderBases(motor: MotorSqlite, { numero, metodo, args }: PedidoHilo, responder: Responder) {
  const fallar = (error: unknown) => responder({ numero, error: aplanarError(error) })
  try {
    // Taken off its object the method would lose `this`, hence the `bind`.
    const hacer = motor[metodo].bind(motor) as (...args: unknown[]) => unknown
    const valor = hacer(...args)
    // A later rejection never reaches the `catch` below, so `fallar` is handed over here too.
    if (valor instanceof Promise) valor.then(valor => responder({ numero, valor }), fallar)
    else if (!CON_FILAS.some(uno => uno === metodo)) responder({ numero, valor })
    else {
      // The rows are read here, inside the `try`: an error halfway through becomes the answer. The
      // blocks' buffers are then listed for moving.
      const leidas = enBloques(valor as Iterable<FilaSql>)
      responder(
        { numero, valor: leidas },
        leidas.bloques.map(bloque => bloque.buffer),
      )
    }
  } catch (error) {
    fallar(error)
  }
}
