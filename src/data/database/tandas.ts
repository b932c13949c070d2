import type { BaseAbierta, FilaSql, ValorSql } from '#platform/BaseSqlite'

/** Few enough that a sale doesn't wait behind them, enough that asking doesn't take longer than reading. */
const POR_PEDIDO = 5000
const POR_TANDA = 500

/**
 * The rows of a long query a few at a time, so that nobody waits for all of them: while one lot is being read the
 * next is under way. `sql` gives its first column the name `clave`, asks for rows with `clave > ?` and orders by it.
 */
export async function* tandas<F = FilaSql>(
  base: BaseAbierta,
  sql: string,
  desde: ValorSql,
  args: readonly ValorSql[] = [],
): AsyncGenerator<(F & { clave: ValorSql })[]> {
  const pedir = (clave: ValorSql) => {
    const filas = base.consultar<F & { clave: ValorSql }>(`${sql} LIMIT ${POR_PEDIDO}`, [clave, ...args])
    // Whoever stops half-way doesn't hear of what was under way.
    filas.catch(() => {})
    return filas
  }
  let siguiente: ReturnType<typeof pedir> | undefined = pedir(desde)
  while (siguiente) {
    const filas: (F & { clave: ValorSql })[] = await siguiente
    siguiente = filas.length === POR_PEDIDO ? pedir(filas.at(-1)!.clave) : undefined
    for (let i = 0; i < filas.length; i += POR_TANDA) yield filas.slice(i, i + POR_TANDA)
  }
}
