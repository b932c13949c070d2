import { parentPort, workerData } from 'node:worker_threads'
import { aplanarError } from '#platform/anfitrion/mensajes'
import { MotorSqlite } from '#platform/node/MotorSqlite'

const { carpeta, archivo } = workerData as { carpeta: string; archivo: string }

new MotorSqlite(carpeta).copiar(archivo).then(
  valor => parentPort!.postMessage({ valor }),
  error => parentPort!.postMessage({ error: aplanarError(error) }),
)
