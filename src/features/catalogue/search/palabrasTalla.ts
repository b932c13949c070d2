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
