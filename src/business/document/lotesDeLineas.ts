import { isoUtc } from '#data/database/tiempo'
import type { Cambios } from '#data/sync/Cambios'
import type { LineaDocumento } from './LineaDocumento'

interface Pieza {
  readonly idArticulo?: number
  readonly idLote?: string
  readonly cantidad: number
}
type ConPartes = Pieza & Pick<LineaDocumento, 'componentesKit'>

/** All that went out with these lines, the parts of kits too. */
const piezas = (lineas: readonly ConPartes[]): Pieza[] =>
  lineas
    .flatMap((linea): readonly Pieza[] => linea.componentesKit ?? [linea])
    .filter(({ cantidad }) => cantidad > 0)

function cambiarLote(tx: Cambios, idLote: string, cantidad: number) {
  tx.actualizarCon(
    'lotes_local',
    `UPDATE lotes_local SET updatedAt = ?, json = json_set(json, '$.existencia',
       round(coalesce(json ->> 'existencia', json ->> 'cantidadEntrada', 0) + ?, 6))
     WHERE id = ?`,
    [isoUtc(), cantidad, idLote],
  )
}

/** Batches shrink with the sale, so that the next one takes the next batch and its cost … */
export function consumirLotes(tx: Cambios, lineas: readonly ConPartes[]): void {
  for (const { idLote, cantidad } of piezas(lineas)) if (idLote) cambiarLote(tx, idLote, -cantidad)
}

/**
 * … and get back what is returned. Goods may be sold before their receipt is entered: such pieces belong to no batch, and the
 * one that came for them, see `recibirLotes`, has them back.
 */
export function devolverLotes(tx: Cambios, lineas: readonly ConPartes[]): void {
  for (const { idArticulo, idLote, cantidad } of piezas(lineas)) {
    if (idLote) cambiarLote(tx, idLote, cantidad)
    else if (idArticulo)
      tx.actualizarCon(
        'lotes_local',
        `UPDATE lotes_local SET updatedAt = ?, json = json_set(json,
           '$.existencia', round(json ->> 'existencia' + vuelve, 6),
           '$.vendidoAntes', round(json ->> 'vendidoAntes' - vuelve, 6))
         FROM (SELECT id de, min(antes, ? - hasta + antes) vuelve FROM (
             SELECT id, json ->> 'vendidoAntes' antes, SUM(json ->> 'vendidoAntes') OVER (ORDER BY id) hasta
             FROM lotes_local WHERE json_valid(json) AND json ->> 'idArticulo' = ? AND json ->> 'vendidoAntes' > 0)
           WHERE hasta - antes < ?)
         WHERE id = de`,
        [isoUtc(), cantidad, idArticulo, cantidad],
      )
  }
}
