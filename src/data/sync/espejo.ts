import { leerDocumento } from '#data/database/leerDocumento'
import { isoLocal } from '#data/database/tiempo'
import { esObjeto, textoONulo } from '#data/database/valores'
import type { BaseAbierta } from '#platform/BaseSqlite'
import type { Cambios } from './Cambios'
import { type CambioFila, claveDeFila } from './filasPendientes'

/** They have tables of their own, with more than a row of the cloud holds. */
export const CON_TABLA_PROPIA = ['productos', 'clientes', 'movimientos_envases']

/** So begins the key of an entry of the configuration that is a part of a product, and is kept with that. */
export const ENTRADA_ARTICULO = 'catalogo.articulo.'

const enEspejo = (tabla: string) => !CON_TABLA_PROPIA.includes(tabla)

/** `json_patch` would mix an object with the one that it replaces. */
const sinObjetos = (campos: CambioFila['campos']) =>
  JSON.stringify(
    Object.fromEntries(Object.entries(campos).flatMap(([c, v]) => (esObjeto(v) ? [[c, null]] : []))),
  )

/** Rows as `sync_hecho` has them, by `claveDeFila`. */
export async function leerEspejo(
  base: BaseAbierta,
  filas: readonly Pick<CambioFila, 'tabla' | 'id'>[],
): Promise<Map<string, CambioFila['campos']>> {
  const espejo = new Map<string, CambioFila['campos']>()
  for (const tabla of new Set(filas.map(fila => fila.tabla))) {
    const ids = filas.flatMap(fila => (fila.tabla === tabla ? fila.id : []))
    const leidas = await base.consultar<{ id: string; json: string }>(
      'SELECT id, json FROM sync_hecho WHERE tabla = ? AND id IN (SELECT value FROM json_each(?))',
      [tabla, JSON.stringify(ids)],
    )
    for (const { id, json } of leidas) {
      const campos = leerDocumento('sync_hecho', id, json)
      if (campos) espejo.set(claveDeFila({ tabla, id }), campos)
    }
  }
  return espejo
}

/**
 * Changed columns, with what stood in them. Without that a change which comes late, from a device that had no line, would undo what
 * somebody has written there since.
 */
export async function conLoQueHabia(base: BaseAbierta, filas: readonly CambioFila[]): Promise<CambioFila[]> {
  const espejo = await leerEspejo(base, filas)
  return filas.map(fila => {
    const habia = espejo.get(claveDeFila(fila))
    const antes =
      habia && Object.fromEntries(Object.keys(fila.campos).map(campo => [campo, habia[campo] ?? null]))
    return antes ? { ...fila, antes } : fila
  })
}

/** Rows as the cloud has them. One that was deleted stays, marked: this device may have a copy of its own. */
export function guardarEspejo(tx: Cambios, filas: readonly CambioFila[]) {
  const updatedAt = isoLocal()
  for (const { tabla, id, campos } of filas)
    tx.guardar('sync_hecho', {
      tabla,
      id,
      updatedAt,
      json: JSON.stringify({ ...campos, id }),
      idSucursal: textoONulo(campos.id_sucursal),
      borradoEn: textoONulo(campos.borrado_en),
    })
}

/** New rows that must stand among those of the cloud before it has them. What they hold comes with the operation. */
export function abrirEnEspejo(tx: Cambios, filas: readonly CambioFila[]): void {
  for (const { tabla, id, campos } of filas)
    tx.sql({
      sql: 'INSERT OR IGNORE INTO sync_hecho (tabla, id, json, idSucursal, updatedAt) VALUES (?, ?, ?, ?, ?)',
      args: [tabla, id, JSON.stringify({ id }), textoONulo(campos.id_sucursal) ?? null, isoLocal()],
    })
}

/** Rows that this device has from the cloud follow what is changed here, before the cloud knows of it. */
export function ponerEnEspejo(tx: Cambios, filas: readonly CambioFila[]): void {
  for (const { tabla, id, campos } of filas) {
    if (!enEspejo(tabla)) continue
    const borrado = 'borrado_en' in campos ? ', borradoEn = ?' : ''
    tx.actualizarCon(
      'sync_hecho',
      `UPDATE sync_hecho SET json = json_patch(json_patch(json, ?), ?), updatedAt = ?${borrado} WHERE tabla = ? AND id = ?`,
      [
        sinObjetos(campos),
        JSON.stringify(campos),
        isoLocal(),
        ...(borrado ? [textoONulo(campos.borrado_en) ?? null] : []),
        tabla,
        id,
      ],
    )
  }
}
