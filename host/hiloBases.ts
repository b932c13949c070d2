import { parentPort, workerData } from 'node:worker_threads'
import { empaquetarBloque } from '#platform/anfitrion/filasEnBloques'
import { aplanarError } from '#platform/anfitrion/mensajes'
import type { FilaSql } from '#platform/BaseSqlite'
import { MotorSqlite } from '#platform/node/MotorSqlite'
import type { PedidoHilo, RespuestaHilo } from './BasesEnHilo'

const filasSinBloques = 50
const bytesPorBloque = 200_000

const motor = new MotorSqlite(workerData as string)
const puerto = parentPort!
const responder = (respuesta: RespuestaHilo, mover: ArrayBuffer[] = []) =>
  puerto.postMessage(respuesta, mover)

puerto.on('message', ({ numero, metodo, args }: PedidoHilo) => {
  try {
    const hacer = motor[metodo].bind(motor) as (...args: unknown[]) => unknown
    const valor = hacer(...args)
    responder({ numero, valor: metodo === 'recorrer' ? mandar(numero, valor as Iterable<FilaSql>) : valor })
  } catch (error) {
    responder({ numero, error: aplanarError(error) })
  }
})

/** A short answer goes back as it is; of a long one each block leaves while the next is read. */
function mandar(numero: number, filas: Iterable<FilaSql>): FilaSql[] | undefined {
  let porBloque = filasSinBloques
  let bloque: FilaSql[] = []
  let enviados = 0
  const enviar = () => {
    const datos = empaquetarBloque(bloque)
    porBloque = Math.ceil((bloque.length * bytesPorBloque) / datos.length)
    bloque = []
    enviados++
    responder({ numero, bloque: datos }, [datos.buffer])
  }
  for (const fila of filas) {
    if (bloque.length === porBloque) enviar()
    bloque.push(fila)
  }
  if (!enviados) return bloque
  enviar()
}
