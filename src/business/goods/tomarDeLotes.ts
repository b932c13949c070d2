import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscarOpcional } from '#registry'
import type { Articulo } from '../article/Articulo'
import { obtenerUniones } from '../article/ListaUniones'
import { obtenerConsignaciones } from './ListaConsignaciones'
import { obtenerLotes } from './ListaLotes'
import { type Parte, repartirEnLotes } from './Lote'

/** What a producer left to be sold is a batch, too. */
export const hayLotes = (): boolean => moduloEnUso('lotes') || moduloEnUso('consignacion')

/** Ends when batches are at hand, and what producers get for theirs. */
export const cargarLotes = (): Promise<unknown> =>
  Promise.all([obtenerLotes().carga, moduloEnUso('consignacion') && obtenerConsignaciones().carga])

type DeQue = Pick<Articulo, 'idUuid'>

/**
 * Out of which batches of this branch goods go, wherever that is noted: the shop's own first, the oldest of them before the others, and
 * a producer is paid for his. Of several lines of one product no piece goes twice.
 */
export async function abrirLotes(): Promise<
  (articulo: DeQue, cantidad: number, variante?: string) => readonly Parte[]
> {
  if (!hayLotes()) return (_, cantidad) => [{ cantidad }]
  // How many of a batch are left follows from how many there are in all: unread, goods would go out of none, and no producer be paid.
  await Promise.all([
    cargarLotes(),
    obtenerUniones().carga,
    buscarOpcional('ListaArticulos')?.carga,
    buscarOpcional('ListaVariantes')?.carga,
  ])
  const repartos = new Map<string, ReturnType<typeof repartirEnLotes>>()
  return (articulo, cantidad, variante = '') => {
    const clave = `${articulo.idUuid} ${variante}`
    const reparto = repartos.get(clave) ?? repartirEnLotes(obtenerLotes().partes(articulo, variante))
    repartos.set(clave, reparto)
    return reparto(cantidad)
  }
}

/** The same for one line. */
export const tomarDeLotes = async (
  articulo: DeQue,
  cantidad: number,
  variante?: string,
): Promise<readonly Parte[]> => (await abrirLotes())(articulo, cantidad, variante)
