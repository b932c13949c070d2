import type { BaseAbierta, Sentencia } from '#platform/BaseSqlite'
import { isoLocal } from './tiempo'

const MS_TURNO = 60_000
const CLAVE = 'turno.sync'

/** A turn that would end later than any can was taken before the clock was set back. */
const vigente = `valor ->> '$.hasta' BETWEEN ? AND ?`
const ventana = (ahora = Date.now()) => [ahora, ahora + MS_TURNO]

/**
 * For a business that opens. Only one window has it at a time, so whoever had the turn is gone, perhaps in the middle of it: what
 * he was sending is sent again, and nobody waits for his turn to end.
 */
export const reanudarEnvios = (): Sentencia[] => [
  { sql: `DELETE FROM sync_estado WHERE clave = '${CLAVE}'` },
  {
    sql: "UPDATE outbox SET estado = 'pendiente', updatedAt = ? WHERE estado = 'procesando'",
    args: [isoLocal()],
  },
]

/**
 * Takes or prolongs the turn to exchange data with the cloud: one window of the program at a time. It ends by itself when
 * its holder dies.
 */
export async function tomarTurnoSync(base: BaseAbierta, dueno: string): Promise<boolean> {
  const valor = JSON.stringify({ dueno, hasta: Date.now() + MS_TURNO })
  const [tomado] = await base.transaccion([
    {
      sql: `INSERT INTO sync_estado (clave, valor) VALUES ('${CLAVE}', ?)
        ON CONFLICT (clave) DO UPDATE SET valor = excluded.valor
        WHERE valor ->> '$.dueno' = ? OR NOT (${vigente}) RETURNING 1`,
      args: [valor, dueno, ...ventana()],
    },
  ])
  return (tomado?.filas.length ?? 0) > 0
}

export const soltarTurnoSync = (base: BaseAbierta, dueno: string) =>
  base.ejecutar(`DELETE FROM sync_estado WHERE clave = '${CLAVE}' AND valor ->> '$.dueno' = ?`, [dueno])
