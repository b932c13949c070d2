import { MotorSqlite } from '../../node/sqlite/MotorSqlite'
import { atenderBases } from '../../thread/atenderBases'
import type { PedidoHilo } from '../../thread/LlamadasBases'
import type { AvisoBases } from '../hilo'
import { SIN_ALMACEN } from '../sinAlmacen'
import { abrirDisco, cerrarDisco, discoListo, discoPerdido, medirEspacio, prepararDisco } from './disco'

/** On a phone there is room for one copy; the others are in the cloud, and in the files that the user saves. */
const DIAS_DE_COPIAS = 1

async function abrirCarpeta() {
  try {
    const raiz = await navigator.storage.getDirectory()
    await abrirDisco(await raiz.getDirectoryHandle('bases', { create: true }))
  } catch (error) {
    // Another window may still hold them: that passes.
    throw (error as Error).name === 'NoModificationAllowedError'
      ? error
      : new Error(SIN_ALMACEN, { cause: error })
  }
}

/** The databases of this browser. Their files are held until `cerrar`. */
export async function abrirMotor() {
  await abrirCarpeta()
  const motor = new MotorSqlite('bases', { durable: true, dias: DIAS_DE_COPIAS })
  motor.alDanarse = danada => postMessage({ danada } satisfies AvisoBases)
  let turno: Promise<unknown> | undefined

  const hacer = (pedido: PedidoHilo) =>
    atenderBases(motor, pedido, (respuesta, mover = []) => {
      // Out of memory, or without its files, the engine answers nothing any more.
      if (discoPerdido() || respuesta.error?.nombre === 'RuntimeError')
        postMessage({ estado: 'detenida' } satisfies AvisoBases)
      postMessage(respuesta, { transfer: mover })
    })

  return {
    /** In the order asked for; at once unless new files have to be opened before. */
    atender(pedido: PedidoHilo) {
      const copia = pedido.metodo === 'copiar'
      if (!turno && !copia && discoListo()) return hacer(pedido)
      const mio: Promise<unknown> = Promise.resolve(turno)
        .then(prepararDisco)
        .then(() => (copia ? medirEspacio() : undefined))
        // Where no file can be opened, the call itself says what is wrong.
        .catch(() => {})
        .then(() => {
          if (turno === mio) turno = undefined
          hacer(pedido)
        })
      turno = mio
    },
    async cerrar() {
      await turno
      motor.cerrarTodo()
      cerrarDisco()
    },
  }
}
