/*
 * Runs the one engine method named in `workerData` on a worker thread and posts a single message
 * back, `{ valor }` or `{ error }`.
 */
import { parentPort, workerData } from 'node:worker_threads'
import { aplanarError } from '#platform/host/mensajes'
import { MotorSqlite } from '#platform/node/sqlite/MotorSqlite'
import type { Copias } from './BasesEnHilo'

const { carpeta, metodo, args } = workerData as { carpeta: string; metodo: keyof Copias; args: string[] }
const motor = new MotorSqlite(carpeta)
const hacer = motor[metodo] as (...args: string[]) => Promise<unknown>

// `apply` gives the method its `this` again, which it lost when taken off `motor`.
hacer.apply(motor, args).then(
  valor => parentPort!.postMessage({ valor }),
  error => parentPort!.postMessage({ error: aplanarError(error) }),
)
