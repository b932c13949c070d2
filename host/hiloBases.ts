/*
 * Runs one database engine on a worker thread: each message from the parent goes through
 * `atenderBases`, and answers and damage notices leave by the same port.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import { atenderBases } from '#platform/thread/atenderBases'
import type { AvisoHilo, PedidoHilo } from '#platform/thread/LlamadasBases'

const motor = new MotorSqlite(workerData as string)
const puerto = parentPort!

motor.alDanarse = danada => puerto.postMessage({ danada } satisfies AvisoHilo)

puerto.on('message', (pedido: PedidoHilo) =>
  atenderBases(motor, pedido, (respuesta, mover) => puerto.postMessage(respuesta, mover)),
)
