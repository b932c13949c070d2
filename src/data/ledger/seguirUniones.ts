import { DE_PRODUCTO, ENTRADA_UNION, moverSuyas, rehacerUniones } from '#data/database/esquemaUniones'
import { leerTexto } from '#data/database/valores'
import type { Cambios } from '../sync/Cambios'
import type { CambioFila } from '../sync/filasPendientes'

/** Of one that only changes, the key isn't told. */
export const esUnion = ({ tabla, campos }: CambioFila) =>
  tabla === 'configuracion' &&
  ('clave' in campos ? leerTexto(campos.clave).startsWith(`${ENTRADA_UNION}.`) : 'queda' in campos)

/**
 * Where records were joined, whatever is still told of the old one belongs to the one that stayed. `filas` stand in `sync_hecho`
 * already. The answer is whether sums may have changed.
 */
export function seguirUniones(tx: Cambios, filas: readonly CambioFila[]): boolean {
  if (filas.some(esUnion)) {
    for (const sql of rehacerUniones) tx.sql({ sql })
    tx.actualizarCon('sync_hecho', moverSuyas, [])
    return true
  }
  const suyas = filas.filter(({ tabla, campos }) => DE_PRODUCTO.includes(tabla) && 'id_producto' in campos)
  if (suyas.length)
    tx.actualizarCon('sync_hecho', `${moverSuyas} AND id IN (SELECT value FROM json_each(?))`, [
      JSON.stringify(suyas.map(({ id }) => id)),
    ])
  return false
}
