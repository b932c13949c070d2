import { buscarOpcional } from '#app/registry'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import type { FilaSql } from '#platform/BaseSqlite'
import { baseLocalAbierta } from './BaseLocal'
import { tandas } from './tandas'

declare module '#app/registry' {
  interface Servicios {
    RepositorioLocal: RepositorioLocal
  }
}

/** Tables whose rows are documents: the column that holds the JSON, and which rows count. */
const tablas = {
  articulo_cache: { json: 'json', vivas: 'pendingDelete = 0' },
  cliente_cache: { json: 'json', vivas: '1' },
  venta_local: { json: 'payloadJson', vivas: '1' },
} as const
export type TablaDocumentos = keyof typeof tablas

export interface FilaDocumento {
  readonly localId: string
  readonly serverId: number | null
  /** The decoded document. */
  readonly datos: Record<string, unknown>
  /** The whole row, with the other columns of its table. */
  readonly fila: FilaSql
}

/** A row without a company belongs to the one whose file this is. */
const deEmpresa = '(? IS NULL OR idEmpresa IS NULL OR idEmpresa = ?)'
const empresa = () => Array(2).fill(idEmpresaActiva() ?? null) as (number | null)[]

/** What this device keeps of products, customers and sales, and how far the synchronisation got. */
export class RepositorioLocal {
  /**
   * The documents of the company in force, a page at a time, so that a large table doesn't hold up the screen.
   * An unreadable row is skipped and logged.
   */
  async *documentos(tabla: TablaDocumentos): AsyncGenerator<FilaDocumento[]> {
    const base = baseLocalAbierta()
    const { json, vivas } = tablas[tabla]
    const sql = `SELECT rowid AS clave, * FROM ${tabla} WHERE rowid > ? AND ${vivas} AND ${deEmpresa} ORDER BY rowid`
    if (!base) return
    for await (const filas of tandas(base, sql, 0, empresa()))
      yield filas.flatMap(fila => decodificar(tabla, fila, json))
  }

  /** Changes of stock that the cloud doesn't know yet, by product number. */
  async existenciasPendientes(): Promise<Map<number, number>> {
    return sumar(
      `SELECT idArticulo id, SUM(delta) suma FROM stock_delta_local WHERE ${deEmpresa} GROUP BY idArticulo`,
      empresa(),
    )
  }

  /** Changes of balance that the cloud doesn't know yet, by the number of the customer, sale … */
  async saldosPendientes(entidad: string): Promise<Map<number, number>> {
    return sumar(
      `SELECT idEntidad id, SUM(delta) suma FROM saldo_delta_local
       WHERE entidad = ? AND ${deEmpresa} GROUP BY idEntidad`,
      [entidad, ...empresa()],
    )
  }

  async contar(tabla: TablaDocumentos): Promise<number> {
    const filas = await baseLocalAbierta()?.consultar(
      `SELECT COUNT(*) n FROM ${tabla} WHERE ${deEmpresa}`,
      empresa(),
    )
    return Number(filas?.[0]?.n ?? 0)
  }

  /** Rows from before a company was known become the company's, wherever they stand. */
  async adoptarFilasSinEmpresa(idEmpresa: number): Promise<void> {
    await baseLocalAbierta()?.transaccion(
      conEmpresa.map(tabla => ({
        sql: `UPDATE ${tabla} SET idEmpresa = ? WHERE idEmpresa IS NULL`,
        args: [idEmpresa],
      })),
    )
  }

  async leerEstadoSync(clave: string): Promise<string | undefined> {
    const filas = await baseLocalAbierta()?.consultar<{ valor: string | null }>(
      'SELECT valor FROM sync_estado WHERE clave = ?',
      [clave],
    )
    return filas?.[0]?.valor ?? undefined
  }

  async guardarEstadoSync(clave: string, valor: string): Promise<void> {
    await baseLocalAbierta()?.ejecutar('INSERT OR REPLACE INTO sync_estado VALUES (?, ?)', [clave, valor])
  }
}

const conEmpresa = ['articulo_cache', 'cliente_cache', 'venta_local', 'outbox'] as const

async function sumar(sql: string, args: (string | number | null)[]): Promise<Map<number, number>> {
  const filas = (await baseLocalAbierta()?.consultar<{ id: number; suma: number }>(sql, args)) ?? []
  return new Map(filas.map(({ id, suma }) => [id, suma]))
}

/** The document of one row, or nothing when it can't be read. */
export function decodificar(tabla: string, fila: FilaSql, columna: string): FilaDocumento[] {
  try {
    const datos: unknown = JSON.parse(fila[columna] as string)
    if (typeof datos !== 'object' || !datos || Array.isArray(datos)) throw new Error('No es un objeto JSON')
    return [
      {
        localId: fila.localId as string,
        serverId: fila.serverId as number | null,
        datos: datos as Record<string, unknown>,
        fila,
      },
    ]
  } catch (traza) {
    const mensaje = `Fila ilegible en ${tabla}: ${fila.localId}`
    buscarOpcional('ConsolaSistema')?.logWarn({ fuente: 'RepositorioLocal', mensaje, traza })
    return []
  }
}
