/*
 * Brings a sale's stored row, local or from the cloud, into the one `ResumenVenta` shape. The JSON
 * is read first, and where that gives nothing the caller gets undefined instead of a summary.
 */
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { leerDocumento } from '#data/database/leerDocumento'
import type { FilaSql } from '#platform/BaseSqlite'
import { resumenDesdeFilaVentas } from './resumenNube'
import { cabeceraDeFilaLocal } from './ventaGuardada'

/** Of each sale what a list needs, see `ventasLocales`. */
type FilaBreve = [
  localId: string,
  uuid: string | null,
  serverId: number | null,
  folio: string,
  tipoDocumento: string,
  estadoSync: string,
  createdAt: string | null,
  documento: Record<string, unknown>,
]

/** From a whole row … */
export function leerLocal(fila: FilaSql): ResumenVenta | undefined {
  const documento = leerDocumento('venta_local', fila.localId, fila.payloadJson)
  return documento && cabeceraDeFilaLocal(fila, documento)
}

/** … or from one of `filasLocales`. */
export function leerLocalBreve(texto: unknown): ResumenVenta | undefined {
  // The id is still inside the unread text, so the text stands in for it too.
  const fila = leerDocumento<FilaBreve>('venta_local', texto, texto)
  if (!fila) return undefined
  // Taken apart by position alone: were two of the strings swapped in the query, no type would
  // complain here.
  const [localId, uuid, serverId, folio, tipoDocumento, estadoSync, createdAt, documento] = fila
  const columnas = { localId, uuid, serverId, folio, tipoDocumento, estadoSync, createdAt }
  return cabeceraDeFilaLocal(columnas, documento)
}

export function leerDeNube(id: unknown, json: unknown): ResumenVenta | undefined {
  const fila = leerDocumento('sync_hecho', id, json)
  return fila && resumenDesdeFilaVentas(fila)
}
