import type { Articulo } from '#business/article/Articulo'
import { elegirLote } from '#business/goods/elegirLote'
import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Mercancia } from '#business/goods/moverMercancia'
import { pedirSeries } from '#business/goods/pedirSeries'
import { pedirSeriesDeAqui } from '#business/goods/pedirSeriesDeAqui'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { obtenerListaVariantes } from './ListaVariantes'
import { elegirVariante } from './picker/elegirVariante'

type Dicho = Pick<Mercancia, 'variante' | 'lote' | 'series'>

export interface OpcionesMercancia {
  /** Pieces of a batch that is there already: of which? */
  conLote?: boolean
  /** Somebody has said which sizes they are. */
  sinVariante?: boolean
  /** What is wrong with the number of a piece, or nothing. */
  revisar?: (articulo: Articulo, serie: string) => string | undefined
}

/**
 * Asks of these pieces what nobody has said yet: their size or colour, their batch, their numbers. The answer holds all of it; nothing
 * where somebody went back.
 */
export async function preguntarMercancia(
  articulo: Articulo,
  piezas: number,
  { variante, lote, series = [] }: Dicho = {},
  { conLote = false, sinVariante = false, revisar }: OpcionesMercancia = {},
): Promise<Dicho | undefined> {
  const dicho = { variante, lote, series }
  if (!dicho.variante && !sinVariante && moduloEnUso('variantes')) {
    await obtenerListaVariantes().carga
    const elegida = await elegirVariante(articulo)
    if (elegida === 'cancelada') return undefined
    dicho.variante = elegida?.idUuid
  }
  if (!dicho.lote && conLote && articulo.perecedero) {
    await obtenerLotes().carga
    const lotes = obtenerLotes().quedan(articulo, dicho.variante)
    const elegido = lotes.length > 1 ? await elegirLote(articulo, lotes) : lotes[0]
    if (lotes.length > 1 && !elegido) return undefined
    dicho.lote = elegido?.idUuid
  }
  if (articulo.controlaSerie && series.length !== piezas) {
    // What is new here may have any number.
    const pedir = conLote ? pedirSeriesDeAqui : pedirSeries
    const dichas = await pedir(articulo, piezas, {
      escritas: series,
      revisar: revisar && (serie => revisar(articulo, serie)),
    })
    if (!dichas) return undefined
    dicho.series = dichas
  }
  return dicho
}
