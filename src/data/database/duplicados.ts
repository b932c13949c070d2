import { leerEstado } from '#data/database/estadoSync'
import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import { esUuid } from './ids'
import { leerTexto } from './valores'

/** By which products count as the same: the shop's own code, else the barcode. Empty: comparable to none. */
export function claveDuplicado(codigoBarras: unknown, sku: unknown): string {
  const [codigo, propio] = [codigoBarras, sku].map(texto => leerTexto(texto).trim().toUpperCase())
  return propio ? `sku:${propio}` : codigo ? `bar:${codigo}` : ''
}

export interface CandidatoDuplicado {
  localId: string
  /** 1: has changes that the cloud doesn't know yet. */
  dirty: number
  updatedAt: string
  serverId: number | null
}

const comparar = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

/** With a UUID first, then the latest, then one that the cloud knows. */
const preferencia = (a: CandidatoDuplicado, b: CandidatoDuplicado) =>
  Number(esUuid(b.localId)) - Number(esUuid(a.localId)) ||
  comparar(b.updatedAt, a.updatedAt) ||
  Number(b.serverId !== null) - Number(a.serverId !== null) ||
  comparar(a.localId, b.localId)

/** Of each group of equal products one stays, and every one with unsent changes. */
export const elegirDuplicadosABorrar = (grupos: Iterable<readonly CandidatoDuplicado[]>): string[] =>
  [...grupos].flatMap(grupo => {
    const limpios = grupo.filter(c => c.dirty !== 1)
    const sobran = limpios.length < grupo.length ? limpios : limpios.sort(preferencia).slice(1)
    return sobran.map(c => c.localId)
  })

const MARCA = 'reparacion.articulos.dedupe_sku'

/** For a file whose data have been put right elsewhere. */
export const yaReparada: Sentencia = {
  sql: "INSERT OR REPLACE INTO sync_estado VALUES (?, '1')",
  args: [MARCA],
}

/**
 * Early versions could store a downloaded product twice. Each file is put right once; later equal codes are the
 * user's own doing. The number of a removed row stays taken: old sales name it.
 */
export async function repararDuplicados(base: BaseAbierta): Promise<void> {
  if (await leerEstado(base, MARCA)) return
  const filas = await base.consultar<CandidatoDuplicado & { sku: unknown; codigoBarras: unknown }>(
    `SELECT * FROM (
       SELECT localId, dirty, updatedAt, serverId, json ->> '$.sku' sku, json ->> '$.codigoBarras' codigoBarras,
         count(*) OVER (PARTITION BY upper(trim(coalesce(
           nullif(trim(json ->> '$.sku'), ''), 'bar:' || trim(json ->> '$.codigoBarras'))))) iguales
       FROM articulo_cache WHERE pendingDelete = 0 AND json_valid(json)
     ) WHERE iguales > 1`,
  )
  const grupos = new Map<string, CandidatoDuplicado[]>()
  for (const fila of filas) {
    const clave = claveDuplicado(fila.codigoBarras, fila.sku)
    if (clave) grupos.set(clave, [...(grupos.get(clave) ?? []), fila])
  }
  await base.transaccion([
    ...elegirDuplicadosABorrar(grupos.values()).map(localId => ({
      sql: 'DELETE FROM articulo_cache WHERE localId = ?',
      args: [localId],
    })),
    yaReparada,
  ])
}
