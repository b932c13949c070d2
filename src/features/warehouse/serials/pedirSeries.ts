import type { Articulo } from '#business/article/Articulo'
import { obtenerSeries } from '#business/goods/ListaSeries'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import type { Renglones } from '#features/catalogue/puertas'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { leerSeriesCapturadas } from '../series'

interface OpcionesSeries {
  escritas?: readonly string[]
  /** What is wrong with one of them, or nothing. */
  revisar?: (serie: string) => string | undefined
}

/**
 * Asks for the numbers of so many units. Fewer will do: a label may be torn. Nothing where somebody would rather go back.
 */
export async function pedirSeries(
  { nombre }: Pick<Articulo, 'nombre'>,
  piezas: number,
  { escritas = [], revisar = () => undefined }: OpcionesSeries = {},
): Promise<string[] | undefined> {
  const texto = await ingresarTexto({
    titulo: `Series de ${nombre}`,
    etiqueta: piezas === 1 ? 'Serie de la pieza' : `Series de las ${formatearCantidad(piezas)} piezas`,
    pista: piezas === 1 ? 'Escanéala o escríbela' : 'Una serie por renglón: escanéalas o escríbelas',
    inicial: escritas.join('\n'),
    lineas: piezas === 1 ? undefined : 6,
    escanear: 'Escanear serie',
    guardar: 'Listo',
    validar: capturado => {
      const series = leerSeriesCapturadas(capturado)
      if (series.length > piezas)
        return `Son ${series.length} series y solo ${piezas === 1 ? 'una pieza' : `${formatearCantidad(piezas)} piezas`}`
      return series.map(revisar).find(Boolean)
    },
  })
  return texto === undefined ? undefined : leerSeriesCapturadas(texto)
}

/** A line of a document whose units may have numbers. */
export interface RenglonConSeries extends Renglon {
  readonly series?: readonly string[]
}

/** Asks for the numbers that are still missing in these lines, and keeps them there; false where somebody went back. */
export async function completarSeries<R extends RenglonConSeries>(
  renglones: Renglones<R>,
  revisar?: (articulo: Articulo, serie: string) => string | undefined,
): Promise<boolean> {
  for (const renglon of renglones.todos) {
    const { cantidad, series: escritas = [] } = renglon
    const articulo = renglones.articuloDe(renglon)
    if (!articulo?.controlaSerie || escritas.length === cantidad) continue
    await obtenerSeries().carga
    const series = await pedirSeries(articulo, cantidad, {
      escritas,
      revisar: revisar && (serie => revisar(articulo, serie)),
    })
    if (!series) return false
    renglones.cambiar(renglon, { series } as unknown as Partial<R>)
  }
  return true
}
