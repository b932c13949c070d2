import { parentPort, workerData } from 'node:worker_threads'
import { aplanarError, type BloqueFilas, empaquetar } from '#platform/anfitrion/mensajes'
import type { FilaSql } from '#platform/BaseSqlite'
import { MotorSqlite } from '#platform/node/MotorSqlite'
import type { PedidoHilo, RespuestaHilo } from './BasesEnHilo'

/** A browser takes messages of this size several times faster than large ones. */
const bytesPorBloque = 60_000
const filasSinBloques = 50

const motor = new MotorSqlite(workerData as string)
const puerto = parentPort!
const responder = (respuesta: RespuestaHilo, mover: ArrayBuffer[] = []) =>
  puerto.postMessage(respuesta, mover)

puerto.on('message', ({ numero, metodo, args, consulta }: PedidoHilo) => {
  try {
    const valor = (motor[metodo] as (...args: unknown[]) => unknown)(...args)
    const enBloques = consulta !== undefined && (valor as FilaSql[]).length > filasSinBloques
    responder({ numero, valor: enBloques ? mandarFilas(numero, consulta, valor as FilaSql[]) : valor })
  } catch (error) {
    responder({ numero, error: aplanarError(error) })
  }
})

function mandarFilas(numero: number, consulta: number, filas: FilaSql[]): number {
  let cuantas = filasSinBloques
  for (let desde = 0; desde < filas.length; ) {
    const hasta = desde + cuantas
    const mensaje: BloqueFilas = { t: 'filas', consulta, filas: filas.slice(desde, hasta) }
    const bloque = empaquetar(mensaje)
    cuantas = Math.ceil((cuantas * bytesPorBloque) / bloque.length)
    responder({ numero, bloque }, [bloque.buffer])
    desde = hasta
  }
  return filas.length
}
