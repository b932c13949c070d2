import { negocioDeOrigen, olvidarOrigen } from '#data/backup/negocioDeOrigen'
import { mismaClaveEmpresa } from '#data/database/archivosBase'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import { buscarOpcional } from '#registry'
import { releerTablas } from './Cambios'
import { olvidarCursores } from './cursores'
import { olvidarEnDuda } from './door/enDuda'
import { olvidarDobladas } from './door/entradasDobladas'
import { reabrirSinNoticia } from './sinNoticia'
import { tablasDeSync } from './tablas'

export const CLAVE = 'sync.subir_todo'

export const anotarLugar = (tabla: string, id = ''): Sentencia => ({
  sql: 'INSERT OR REPLACE INTO sync_estado (clave, valor) VALUES (?, ?)',
  args: [CLAVE, JSON.stringify({ tabla, id })],
})

const olvidarAdjuntosSubidos: Sentencia = {
  sql: "UPDATE registros_locales SET json = json_set(json, '$.tokenNube', '', '$.soloAqui', json('false')) WHERE tipo = 'adjunto' AND json_valid(json)",
}

/**
 * The cloud has nothing of this business, or nothing any more: all that this device holds goes there with the next run, its
 * photos and papers too. `ademas` is written in the same step.
 */
export async function pedirSubirTodo(base: BaseAbierta, ademas: readonly Sentencia[] = []): Promise<void> {
  await buscarOpcional('MediaLocalStore')?.volverASubir()
  await base.transaccion([
    // Of the last documents there is no copy from the cloud yet: they are only in the queue.
    reabrirSinNoticia,
    anotarLugar(tablasDeSync[0]!),
    olvidarCursores(),
    olvidarDobladas,
    olvidarEnDuda,
    olvidarAdjuntosSubidos,
    ...ademas,
  ])
  releerTablas(new Set(['registros_locales']))
  void buscarOpcional('SincronizadorMedia')?.subir()
}

/** What a backup brought from another business, the cloud of this one must still be told. */
export async function empezarEnOtraNube(base: BaseAbierta, negocio = ''): Promise<void> {
  const origen = await negocioDeOrigen(base)
  if (origen === undefined) return
  if (mismaClaveEmpresa(origen, negocio)) await base.transaccion([olvidarOrigen])
  else await pedirSubirTodo(base, [olvidarOrigen])
}
