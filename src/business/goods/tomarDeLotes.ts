import { moduloEnUso } from '#nav/access/moduloEnUso'
import type { Articulo } from '../article/Articulo'
import { obtenerLotes } from './ListaLotes'
import { type Parte, repartirEnLotes } from './Lote'

/** What a producer left to be sold is a batch, too. */
export const hayLotes = (): boolean => moduloEnUso('lotes') || moduloEnUso('consignacion')

/**
 * Out of which batches of this branch so many pieces go to a customer, wherever that is noted: the shop's own first, the oldest of them
 * before the others, and a producer is paid for his.
 */
export async function tomarDeLotes(
  articulo: Pick<Articulo, 'idUuid'>,
  cantidad: number,
  variante?: string,
): Promise<readonly Parte[]> {
  if (!hayLotes()) return [{ cantidad }]
  await obtenerLotes().carga
  return repartirEnLotes(obtenerLotes().partes(articulo, variante))(cantidad)
}
