import type { Articulo } from '#business/article/Articulo'
import { obtenerLotes } from '#business/goods/ListaLotes'
import { obtenerSeries } from '#business/goods/ListaSeries'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import type { Renglones } from '#features/catalogue/puertas'
import { elegirLote } from './lots/elegirLote'
import { pedirSeries } from './serials/pedirSeries'

/** A line of a document that moves goods: what it may say of them beside their size. */
export interface RenglonMovido extends Renglon {
  /** Numbers of its pieces. */
  readonly series?: readonly string[]
  /** UUID of the batch out of which they go. */
  readonly lote?: string
}

interface OpcionesCompletar {
  /** They go out of the stock: of which batch? */
  salen?: boolean
  /** What is wrong with the number of a piece, or nothing. */
  revisar?: (articulo: Articulo, serie: string) => string | undefined
}

/**
 * What lines must still say of their goods before they are saved: size or colour, batch, numbers. What is answered stands in them.
 * False where somebody went back.
 */
export async function completarRenglones<R extends RenglonMovido>(
  renglones: Renglones<R>,
  { salen = false, revisar }: OpcionesCompletar = {},
): Promise<boolean> {
  for (let renglon of renglones.todos) {
    const articulo = renglones.articuloDe(renglon)
    if (!articulo) continue
    const releer = () => {
      renglon = renglones.todos.find(({ clave }) => clave === renglon.clave) ?? renglon
    }
    const anotar = (dicho: Partial<RenglonMovido>) => {
      renglones.cambiar(renglon, dicho as unknown as Partial<R>)
      releer()
    }
    if (renglones.llevaVariante(renglon) && !renglon.variante) {
      await renglones.elegirVariante(renglon)
      releer()
      if (!renglon.variante) return false
    }
    if (salen && articulo.perecedero && !renglon.lote) {
      await obtenerLotes().carga
      const lotes = obtenerLotes().quedan(articulo)
      const lote = lotes.length > 1 ? await elegirLote(articulo, lotes) : lotes[0]
      if (lote) anotar({ lote: lote.idUuid })
      else if (lotes.length > 1) return false
    }
    const { cantidad, series: escritas = [] } = renglon
    if (!articulo.controlaSerie || escritas.length === cantidad) continue
    await obtenerSeries().carga
    const series = await pedirSeries(articulo, cantidad, {
      escritas,
      revisar: revisar && (serie => revisar(articulo, serie)),
    })
    if (!series) return false
    anotar({ series })
  }
  return true
}
