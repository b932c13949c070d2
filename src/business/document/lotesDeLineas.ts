import { isoUtc } from '#data/database/tiempo'
import type { Cambios } from '#data/sync/Cambios'
import type { LineaDocumento } from './LineaDocumento'

type DeLote = Pick<LineaDocumento, 'idLote' | 'cantidad'>

function cambiarLotes(tx: Cambios, lineas: readonly DeLote[], signo: 1 | -1) {
  for (const { idLote, cantidad } of lineas) {
    if (!idLote || cantidad <= 0) continue
    tx.actualizarCon(
      'lotes_local',
      `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.existencia',
         max(0, round(coalesce(json ->> 'existencia', json ->> 'cantidadEntrada', 0) + ?, 3)))
       WHERE id = ?`,
      [isoUtc(), signo * cantidad, idLote],
    )
  }
}

/** Batches shrink with the sale, so that the next one takes the next batch and its cost … */
export const consumirLotes = (tx: Cambios, lineas: readonly DeLote[]) => cambiarLotes(tx, lineas, -1)
/** … and get back what is returned. */
export const devolverLotes = (tx: Cambios, lineas: readonly DeLote[]) => cambiarLotes(tx, lineas, 1)
