import { isoUtc } from '#data/database/tiempo'
import { redondear6 } from '#data/database/valores'
import type { Cambios } from '#data/sync/Cambios'
import type { LineaDocumento } from './LineaDocumento'

interface Pieza {
  readonly idArticulo?: number
  readonly idLote?: string
  readonly cantidad: number
}
type ConPartes = Pieza & Pick<LineaDocumento, 'componentesKit'>

/** All that went out with these lines, the parts of kits too. */
export const piezas = (lineas: readonly ConPartes[]): Pieza[] =>
  lineas
    .flatMap((linea): readonly Pieza[] => linea.componentesKit ?? [linea])
    .filter(({ cantidad }) => cantidad > 0)

/** `vendidoAntes` are pieces without a batch that are now known to have come out of this one. */
export function moverLote(tx: Cambios, idLote: string, cantidad: number, vendidoAntes = 0): void {
  tx.actualizarCon(
    'lotes_local',
    `UPDATE lotes_local SET updatedAt = ?, json = json_set(json,
       '$.existencia', round(coalesce(json ->> 'existencia', json ->> 'cantidadEntrada', 0) + ?, 6),
       '$.vendidoAntes', round(coalesce(json ->> 'vendidoAntes', 0) + ?, 6))
     WHERE id = ?`,
    [isoUtc(), cantidad, vendidoAntes, idLote],
  )
}

/** Batches shrink with the sale, so that the next one takes the next batch and its cost … */
export function consumirLotes(tx: Cambios, lineas: readonly ConPartes[]): void {
  for (const { idLote, cantidad } of piezas(lineas)) if (idLote) moverLote(tx, idLote, -cantidad)
}

/**
 * … and get back what is returned. Goods may be sold before their receipt is entered: such pieces belong to no batch, and the
 * one that came for them, see `recibirLotes`, has them back.
 */
export function devolverLotes(tx: Cambios, lineas: readonly ConPartes[]): void {
  for (const { idArticulo, idLote, cantidad } of piezas(lineas)) {
    if (idLote) moverLote(tx, idLote, cantidad)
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

/** Other lines for the same sale: what stays sold stays out of its batch. */
export function cambiarLotes(tx: Cambios, antes: readonly ConPartes[], ahora: readonly ConPartes[]): void {
  const vuelven = new Map<string, Pieza>()
  const contar = (lineas: readonly ConPartes[], signo: 1 | -1) => {
    for (const pieza of piezas(lineas)) {
      const clave = `${pieza.idArticulo} ${pieza.idLote}`
      const cantidad = (vuelven.get(clave)?.cantidad ?? 0) + signo * pieza.cantidad
      vuelven.set(clave, { ...pieza, cantidad: redondear6(cantidad) })
    }
  }
  contar(antes, 1)
  contar(ahora, -1)
  const netas = [...vuelven.values()]
  devolverLotes(tx, netas)
  consumirLotes(
    tx,
    netas.map(pieza => ({ ...pieza, cantidad: -pieza.cantidad })),
  )
}
