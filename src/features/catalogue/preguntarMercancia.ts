import type { Articulo } from '#business/article/Articulo'
import { elegirLote } from '#business/goods/elegirLote'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import type { Mercancia } from '#business/goods/moverMercancia'
import { pedirSeries } from '#business/goods/pedirSeries'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { confirmar } from '#ui/dialogs/dialogos'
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

async function estanAqui(articulo: Articulo, series: readonly string[]): Promise<boolean> {
  const lejos = obtenerSeries().enOtraSucursal(articulo, series)
  return (
    !lejos.length ||
    confirmar('¿Es la serie correcta?', `Está en otra sucursal: ${lejos.join(', ')}.`, {
      confirmar: 'La tengo aquí',
      cancelar: 'Corregir',
    })
  )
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
    await obtenerSeries().carga
    const pedir = (escritas: readonly string[]) =>
      pedirSeries(articulo, piezas, { escritas, revisar: revisar && (serie => revisar(articulo, serie)) })
    let dichas = await pedir(series)
    // What is new here may have any number.
    while (dichas && conLote && !(await estanAqui(articulo, dichas))) dichas = await pedir(dichas)
    if (!dichas) return undefined
    dicho.series = dichas
  }
  return dicho
}
