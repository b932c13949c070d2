import { normalizarTexto } from '#business/article/textosBusqueda'
import type { VarianteProducto } from '#business/article/VarianteProducto'

/** As people ask for them; labels say it in letters. */
export const TALLAS_EN_PALABRAS: Readonly<Record<string, string>> = {
  XCH: 'extra chica xs',
  XS: 'extra chica xch',
  CH: 'chica s',
  S: 'chica ch',
  M: 'mediana',
  G: 'grande l',
  L: 'grande g',
  XG: 'extra grande xl',
  XL: 'extra grande xg',
  XXG: 'doble extra grande xxl',
  XXL: 'doble extra grande xxg',
}

/** What the sizes and colours of a product add to its name: "playera talla m", "polo azul grande". */
export function palabrasTalla(variantes: readonly VarianteProducto[]): string {
  const dichas = variantes.flatMap(({ talla, color }) => [
    talla && `talla ${talla} ${TALLAS_EN_PALABRAS[talla.trim().toUpperCase()] ?? ''}`,
    color && `color ${color}`,
  ])
  return [...new Set(dichas.filter(Boolean))].join(' ')
}

/** "roja" and "rojos" are the colour "Rojo". */
const raices = (texto: string) =>
  normalizarTexto(texto)
    .split(/[^\p{L}\p{N}]+/u)
    .filter(palabra => palabra && palabra !== 'talla' && palabra !== 'color')
    .map(palabra => palabra.replace(/(es|[aeo]s?)$/, ''))

/** Those that somebody's words name come first: of "playera azul mediana" the blue M. */
export function ordenarPorLoDicho(
  variantes: readonly VarianteProducto[],
  escrito: string,
): readonly VarianteProducto[] {
  const dichas = new Set(raices(escrito))
  const acierto = (variante: VarianteProducto) => {
    const suyas = raices(palabrasTalla([variante]))
    const suyasDichas = suyas.filter(palabra => dichas.has(palabra)).length
    // "grande" alone is no extra large one.
    return suyasDichas && suyasDichas - suyas.length / 100
  }
  return variantes.toSorted((una, otra) => acierto(otra) - acierto(una))
}

/**
 * The one that somebody has named beside the product, as in "playera azul m", and that there is: he needn't choose it again. Codes
 * name none, nor does a word that may be one of the product's own.
 */
export function laDicha(
  variantes: readonly VarianteProducto[],
  escrito: string,
  nombre: string,
): VarianteProducto | undefined {
  if (!/^[\p{L}\d.]+(\s+[\p{L}\d.]+)+$/u.test(escrito.trim())) return undefined
  const propias = raices(nombre)
  const deTalla = new Set(raices(palabrasTalla(variantes)))
  const dichas = raices(escrito).filter(
    palabra => deTalla.has(palabra) && !propias.some(propia => propia.startsWith(palabra)),
  )
  const suyas = variantes.filter(variante => {
    const palabras = raices(palabrasTalla([variante]))
    return dichas.every(palabra => palabras.includes(palabra))
  })
  return dichas.length && suyas.length === 1 && suyas[0]!.stock > 0 ? suyas[0] : undefined
}
