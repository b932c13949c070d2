import type { Articulo } from '#business/article/Articulo'
import { buscar, buscarOpcional } from '#registry'
import { ingresarTexto } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'
import { contarSeries, leerSeriesCapturadas } from './leerSeriesCapturadas'

export interface OpcionesSeries {
  escritas?: readonly string[]
  /** What is wrong with one of them, or nothing. */
  revisar?: (serie: string) => string | undefined
}

/** A box has two codes, and every box the same one of them; its size may have one of its own. */
const esDeCaja = (codigo: string): boolean =>
  codigo.length >= 8 &&
  (buscar('ListaArticulos').conBarras(codigo).length > 0 ||
    buscarOpcional('ListaVariantes')?.conBarras(codigo) !== undefined)

/**
 * Asks for the numbers of so many units. Fewer will do: a label may be torn. Nothing where somebody would rather go back.
 */
export async function pedirSeries(
  { nombre, codigoBarras }: Pick<Articulo, 'nombre' | 'codigoBarras'>,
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
    ayuda: escrito => (piezas === 1 ? '' : contarSeries(escrito, formatearCantidad(piezas))),
    validar: capturado => {
      const series = leerSeriesCapturadas(capturado)
      if (series.length > piezas)
        return `Son ${series.length} series y solo ${piezas === 1 ? 'una pieza' : `${formatearCantidad(piezas)} piezas`}`
      const codigo = series.find(serie => serie === codigoBarras.trim().toUpperCase() || esDeCaja(serie))
      if (codigo) return `${codigo} es el código del artículo, no la serie de una pieza`
      return series.map(revisar).find(Boolean)
    },
  })
  return texto === undefined ? undefined : leerSeriesCapturadas(texto)
}
