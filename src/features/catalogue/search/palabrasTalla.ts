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

/** "25.5" is no 25, and "36a" no 36: only whole words lose their ending. */
const palabrasDe = (texto: string): string[] =>
  (normalizarTexto(texto).match(/[\p{L}\p{N}]+(?:\.\d+)?/gu) ?? [])
    .filter(palabra => palabra !== 'talla' && palabra !== 'color')
    .map(palabra => (palabra.length > 3 ? palabra.replace(/(?<=\p{L})(es|[aeo]s?)$/u, '') : palabra))

/** Each way to say a size: "XG", "extra grande" and "XL". */
function nombresTalla(talla: string): string[][] {
  const otras = palabrasDe(TALLAS_EN_PALABRAS[talla.trim().toUpperCase()] ?? '')
  const cortas = otras.filter(palabra => palabra.length <= 3)
  const [, numero, copa] = /^(\d+)\s*([a-z])$/.exec(normalizarTexto(talla)) ?? []
  return [
    ...(numero && copa ? [[numero + copa], [numero, copa]] : [palabrasDe(talla)]),
    otras.filter(palabra => !cortas.includes(palabra)),
    ...cortas.map(corta => [corta]),
  ].filter(nombre => nombre.length > 0)
}

/**
 * The one that somebody has named beside the product, as in "playera azul m", and that there is: he needn't choose it again. It is
 * named whole, and nothing else was said: "grande" is no extra large one, and of a black M nobody has said "roja". Codes name none,
 * nor does a word that may be one of the product's own.
 */
export function laDicha(
  variantes: readonly VarianteProducto[],
  escrito: string,
  nombre: string,
): VarianteProducto | undefined {
  if (!/^[\p{L}\d.]+(\s+[\p{L}\d.]+)+$/u.test(escrito.trim())) return undefined
  const escritas = palabrasDe(escrito)
  const propias = palabrasDe(nombre)
  const deAlguna = new Set(palabrasDe(palabrasTalla(variantes)))
  // In "playera manga m" the M is no "manga": that was said.
  const calladas = propias.filter(propia => !escritas.includes(propia))
  const empiezaPropia = (palabra: string) => calladas.some(propia => propia.startsWith(palabra))
  const dichas = escritas.filter(
    palabra => !propias.includes(palabra) && (deAlguna.has(palabra) || !empiezaPropia(palabra)),
  )
  if (dichas.some(empiezaPropia)) return undefined
  const suyas = variantes.filter(({ talla, color }) => {
    const deColor = palabrasDe(color)
    const deTalla = dichas.filter(palabra => !deColor.includes(palabra))
    return (
      deTalla.length === 0 ||
      nombresTalla(talla).some(
        nombre => nombre.length === deTalla.length && nombre.every(palabra => deTalla.includes(palabra)),
      )
    )
  })
  return dichas.length && suyas.length === 1 && suyas[0]!.stock > 0 ? suyas[0] : undefined
}
