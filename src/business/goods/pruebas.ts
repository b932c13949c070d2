import type { Articulo } from '../article/Articulo'
import { obtenerLotes } from './ListaLotes'
import { type Lote, lotesDisponiblesFifo } from './Lote'

/** For tests: a batch of goods that are in the stock already. */
export const ponerLote = (
  { idUuid }: Pick<Articulo, 'idUuid'>,
  existencia: number,
  datos: Partial<Lote> = {},
): Promise<Lote> =>
  obtenerLotes().guardar(
    obtenerLotes().nuevo({
      articulo: idUuid,
      existenciaInicial: existencia,
      cantidadEntrada: existencia,
      ...datos,
    }),
  )

/** What is left of all batches with something in them, oldest first. */
export async function quedanEnLotes(articulo?: Pick<Articulo, 'idUuid'>): Promise<number[]> {
  const lotes = obtenerLotes()
  await lotes.carga
  const suyos = articulo ? lotes.quedan(articulo) : lotesDisponiblesFifo(lotes.todos)
  return suyos.map(({ existencia }) => existencia)
}
