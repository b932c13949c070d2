import { isoLocal } from '#data/database/tiempo'
import type { BaseAbierta } from '#platform/BaseSqlite'
import type { Cambios } from './Cambios'
import { type CargaOperacion, type EntradaOutbox, leerEntradaOutbox } from './EntradaOutbox'
import { guardarEnEquipo } from './operaciones'
import { tablaLocalDeOperacion } from './tiposOperacion'

const INTENTOS = 8

/** Until the next attempt: 30 s, then twice as long each time, an hour at most. */
export const retrasoReintento = (intento: number): number =>
  Math.min(30_000 * 2 ** (Math.min(Math.max(intento, 1), INTENTOS) - 1), 3_600_000)

const VENTA_SUBIDA = { tabla: 'venta_local', marca: "estadoSync = 'sincronizado', error = NULL" }

/** Tables of this device that mark what still waits, by the cloud's table. */
const marcas = {
  productos: { tabla: 'articulo_cache', marca: 'dirty = 0' },
  clientes: { tabla: 'cliente_cache', marca: 'dirty = 0' },
  ventas: VENTA_SUBIDA,
  // The quote that a sale was may get there after it.
  configuracion: VENTA_SUBIDA,
}

/** The cloud has the entry's rows: whatever tells that they wait does so no more. */
export function marcarHecha(tx: Cambios, { id, op }: EntradaOutbox, { filas }: CargaOperacion) {
  const updatedAt = isoLocal()
  const uuids = (tabla?: string) =>
    JSON.stringify(filas.filter(fila => !tabla || fila.tabla === tabla).map(fila => fila.id))
  tx.actualizar('outbox', { estado: 'hecho', error: null, siguienteIntentoEn: null, updatedAt }, { id })
  tx.sql({
    sql: 'UPDATE libro SET pendiente = 0 WHERE pendiente = 1 AND id IN (SELECT value FROM json_each(?))',
    args: [uuids()],
  })
  for (const [deNube, { tabla, marca }] of Object.entries(marcas))
    if (filas.some(fila => fila.tabla === deNube))
      tx.actualizarCon(
        tabla,
        `UPDATE ${tabla} SET ${marca} WHERE localId IN (SELECT value FROM json_each(?))
           AND NOT EXISTS (SELECT 1 FROM outbox o WHERE o.localId = ${tabla}.localId AND o.estado <> 'hecho')`,
        [uuids(deNube)],
      )
  const documento = tablaLocalDeOperacion(op)
  if (documento)
    tx.sql({
      sql: `UPDATE ${documento} SET estado = 'sincronizada', error = NULL, updatedAt = ?
        WHERE uuid IN (SELECT value FROM json_each(?))`,
      args: [updatedAt, uuids()],
    })
}

/** What other tills did is told from here, too, unless they tell it first: then nothing is left of it. */
export async function cerrarVacias(base: BaseAbierta): Promise<void> {
  const filas = await base.consultar(
    `SELECT * FROM outbox WHERE estado IN ('pendiente', 'error') AND entityType = 'sync_op'
       AND json_valid(payloadJson) AND payloadJson ->> '$.ajena' IS NOT NULL
       AND NOT EXISTS (SELECT 1 FROM json_each(payloadJson, '$.filas') f WHERE f.value -> 'campos' <> '{}')`,
  )
  if (!filas.length) return
  await guardarEnEquipo(tx => {
    for (const entrada of filas.map(leerEntradaOutbox))
      marcarHecha(tx, entrada, JSON.parse(entrada.payloadJson))
  }, base)
}

/** The cloud couldn't be reached, or takes nothing now: nothing is held against the entry. */
export const devolver = (tx: Cambios, { id }: EntradaOutbox) =>
  tx.actualizar('outbox', { estado: 'pendiente', updatedAt: isoLocal() }, { id })

/** It is tried again later, and after the eighth time left to the user. */
export function marcarFallida(
  tx: Cambios,
  { id, intentos: previos }: Pick<EntradaOutbox, 'id' | 'intentos'>,
  error: string,
) {
  const intentos = previos + 1
  const rendida = intentos >= INTENTOS
  const siguienteIntentoEn = rendida ? null : isoLocal(new Date(Date.now() + retrasoReintento(intentos)))
  const estado = rendida ? 'conflicto' : 'error'
  tx.actualizar('outbox', { estado, error, intentos, siguienteIntentoEn, updatedAt: isoLocal() }, { id })
}
