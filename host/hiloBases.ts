import { parentPort, workerData } from 'node:worker_threads'
import type { FilaSql } from '#platform/BaseSqlite'
import { aplanarError } from '#platform/host/mensajes'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import type { AvisoHilo, PedidoHilo, RespuestaHilo } from './BasesEnHilo'
import { enBloques } from './enBloques'

const motor = new MotorSqlite(workerData as string)
const puerto = parentPort!

motor.alDanarse = danada => puerto.postMessage({ danada } satisfies AvisoHilo)

puerto.on('message', ({ numero, metodo, args }: PedidoHilo) => {
  const responder = (respuesta: Omit<RespuestaHilo, 'numero'>, mover: ArrayBuffer[] = []) =>
    puerto.postMessage({ numero, ...respuesta }, mover)
  try {
    const hacer = motor[metodo].bind(motor) as (...args: unknown[]) => unknown
    const valor = hacer(...args)
    if (metodo !== 'iterar' && metodo !== 'lote') return responder({ valor })
    const leidas = enBloques(valor as Iterable<FilaSql>)
    responder(
      { valor: leidas },
      leidas.bloques.map(bloque => bloque.buffer),
    )
  } catch (error) {
    responder({ error: aplanarError(error) })
  }
})
