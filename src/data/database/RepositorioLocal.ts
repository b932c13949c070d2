import { leerEstado } from '#data/database/estadoSync'
import { conSucursales, soloDeSucursal } from '#data/ledger/existencias'
import type { FilaSql } from '#platform/BaseSqlite'
import { baseLocalAbierta } from './BaseLocal'
import { leerDocumento } from './leerDocumento'
import { tablaSumas } from './tablaSumas'

declare module '#registry' {
  interface Servicios {
    RepositorioLocal: RepositorioLocal
  }
}

/** Tables whose rows are documents, which of them count, and under which account the ledger has their stock or debt. */
const documentos = {
  articulo_cache: { vivas: 'pendingDelete = 0', cuenta: 'articulo' },
  cliente_cache: { vivas: '1', cuenta: 'cliente' },
} as const
export type TablaDocumentos = keyof typeof documentos

export interface FilaDocumento {
  readonly localId: string
  readonly serverId: number | null
  /** The decoded document. */
  readonly datos: Record<string, unknown>
  /** Stock or debt; missing in a row that a saved change reports. */
  readonly suma?: number
}

/** What this device keeps of products, customers and sales, and how far the synchronisation got. */
export class RepositorioLocal {
  /**
   * The documents, a page at a time, so that a large table doesn't hold up the screen.
   * An unreadable row is skipped and logged.
   */
  async *documentos(tabla: TablaDocumentos): AsyncGenerator<FilaDocumento[]> {
    const base = baseLocalAbierta()
    const { vivas, cuenta } = documentos[tabla]
    if (!base) return
    await conSucursales()
    const suma = `(SELECT SUM(suma) FROM ${await tablaSumas(base)} WHERE cuenta = '${cuenta}' AND de = localId)`
    const aqui = soloDeSucursal(cuenta, suma, 'localId')
    // One text for each row: a page reads that faster than columns, and keeps nothing else of the answer.
    const sql = `WITH filas AS (SELECT rowid clave, localId, serverId, json FROM ${tabla}
        WHERE rowid > ? AND ${vivas})
      SELECT clave, '[' || json_quote(localId) || ',' || json_quote(serverId) || ',' ||
        COALESCE(${aqui.sql}, 0) || ',' || json || ']' fila
      FROM filas ORDER BY clave`
    const args = aqui.args
    for await (const filas of base.recorrer<{ clave: number; fila: string }>(sql, 0, args))
      yield filas.flatMap(({ clave, fila }) => {
        const leida = leerDocumento<[string, number | null, number, FilaDocumento['datos']]>(
          tabla,
          clave,
          fila,
        )
        return leida ? { localId: leida[0], serverId: leida[1], suma: leida[2], datos: leida[3] } : []
      })
  }

  async leerEstadoSync(clave: string): Promise<string | undefined> {
    const base = baseLocalAbierta()
    return base && leerEstado(base, clave)
  }

  async guardarEstadoSync(clave: string, valor: string): Promise<void> {
    await baseLocalAbierta()?.ejecutar('INSERT OR REPLACE INTO sync_estado VALUES (?, ?)', [clave, valor])
  }
}

/** The documents in rows of a table, as a saved change reports them. */
export const documentosDe = (tabla: TablaDocumentos, filas: readonly FilaSql[]): FilaDocumento[] =>
  filas.flatMap(({ localId, serverId, json }) => {
    const datos = leerDocumento(tabla, localId, json)
    return datos ? { localId: localId as string, serverId: serverId as number | null, datos } : []
  })
