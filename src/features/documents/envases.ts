/*
 * Adds up a customer's container movements in the local database and writes the balances as one
 * line. An empty string stands for no customer, module not in use, no open database, nothing owed
 * or a failed query, so a document can be made without it.
 */
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { buscarLocalId } from '#data/database/ids'
import { moduloEnUso } from '#nav/access/moduloEnUso'

/** "REJA 12: 3 · GARRAFÓN: 1": what a customer still has of the shop's returnable containers. */
export async function resumenEnvasesCliente(idCliente: number | undefined): Promise<string> {
  const cliente = idCliente && buscarLocalId('cliente', idCliente)
  if (!cliente || !moduloEnUso('envases_retornables')) return ''
  try {
    // Only 'prestamo' adds and every other type subtracts: 5 lent and 2 given back leave 3.
    // Balances of 0 and deleted containers drop out.
    const saldos = await baseLocalAbierta()?.consultar<{ nombre: string; cantidad: number }>(
      `SELECT e.nombre, SUM(iif(m.tipo = 'prestamo', m.cantidad, -m.cantidad)) cantidad
       FROM movimientos_envases m JOIN envases e ON e.id = m.id_envase
       WHERE m.id_cliente = ? AND e.borrado_en IS NULL
       GROUP BY m.id_envase HAVING cantidad <> 0 ORDER BY e.nombre`,
      [cliente],
    )
    return (saldos ?? []).map(({ nombre, cantidad }) => `${nombre}: ${Math.trunc(cantidad)}`).join(' · ')
  } catch {
    return ''
  }
}
