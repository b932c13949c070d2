/*
 * Looks up the `clave` that configuration rows lack in `sync_hecho`, with one query for the whole
 * batch, and returns copies that carry it; the journal stays as it is.
 */
import { leerTexto } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import type { CambioFila } from '../sync/filasPendientes'
import { cargaDe, type OperacionLan } from './diario'
import { filasDe } from './recibirOperaciones'

/**
 * An empty `clave` counts as missing, too.
 */
const sinClave = ({ tabla, campos }: CambioFila) => tabla === 'configuracion' && !campos.clave

/** A change of an entry of the configuration names only what it changes: whoever passes it on has to know what it is. */
export async function conClaves(
  base: BaseAbierta,
  operaciones: readonly OperacionLan[],
): Promise<OperacionLan[]> {
  const suyas = operaciones.map(operacion => filasDe(operacion))
  const ids = suyas.flat().flatMap(fila => (sinClave(fila) ? [fila.id] : []))
  if (!ids.length) return [...operaciones]
  // Invalid json gives NULL here instead of making the whole query fail.
  const conocidas = await base.consultar<{ id: string; clave: string | null }>(
    `SELECT id, iif(json_valid(json), json ->> '$.clave', NULL) clave FROM sync_hecho
     WHERE tabla = 'configuracion' AND id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(ids)],
  )
  const claves = new Map(conocidas.map(({ id, clave }) => [id, leerTexto(clave)]))
  return operaciones.map((operacion, i) => {
    if (!suyas[i]!.some(sinClave)) return operacion
    // Where no `clave` was found, the row goes out without one.
    const filas = suyas[i]!.map(fila =>
      sinClave(fila) && claves.get(fila.id)
        ? { ...fila, campos: { ...fila.campos, clave: claves.get(fila.id) } }
        : fila,
    )
    // Rows that `filasDe` rejects, such as those without a UUID, drop out of the rewritten
    // payload; its other fields stay.
    return { ...operacion, payloadJson: JSON.stringify({ ...cargaDe(operacion), filas }) }
  })
}
