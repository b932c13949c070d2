import type { BaseAbierta } from '#platform/BaseSqlite'
import { olvidarCursores } from './cursores'
import { reabrirSinNoticia } from './sinNoticia'
import { tablasDeSync } from './tablas'

export const CLAVE = 'sync.subir_todo'

export const anotarLugar = (base: BaseAbierta, tabla: string, id = '') =>
  base.ejecutar('INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)', [
    CLAVE,
    JSON.stringify({ tabla, id }),
  ])

/** The cloud has nothing of this business any more: all that this device holds goes there again, with the next run. */
export async function pedirSubirTodo(base: BaseAbierta): Promise<void> {
  // Of the last documents there is no copy from the cloud yet: they are only in the queue.
  await reabrirSinNoticia(base)
  await anotarLugar(base, tablasDeSync[0]!)
  await olvidarCursores(base)
}
