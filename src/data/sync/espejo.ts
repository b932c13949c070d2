import { isoLocal } from '#data/database/tiempo'
import { esObjeto, textoONulo } from '#data/database/valores'
import type { Cambios } from './Cambios'
import type { CambioFila } from './filasPendientes'

/** They have tables of their own, with more than a row of the cloud holds. */
export const CON_TABLA_PROPIA = ['productos', 'clientes', 'movimientos_envases']

const enEspejo = (tabla: string) => !CON_TABLA_PROPIA.includes(tabla)

/** `json_patch` would mix an object with the one that it replaces. */
const sinObjetos = (campos: CambioFila['campos']) =>
  JSON.stringify(
    Object.fromEntries(Object.entries(campos).flatMap(([c, v]) => (esObjeto(v) ? [[c, null]] : []))),
  )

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
