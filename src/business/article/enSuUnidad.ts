import { formatearCantidad } from '#ui/text/formato'

/** "kg", or "pzas": what a product is counted in. */
export const unidadDe = (cantidad: number, unidadMedida = 'PIEZA'): string =>
  unidadMedida === 'PIEZA' ? (cantidad === 1 ? 'pza' : 'pzas') : unidadMedida.toLowerCase()

/** "1 pza", "3.2 kg". */
export const enSuUnidad = (cantidad: number, { unidadMedida }: { readonly unidadMedida: string }): string =>
  `${formatearCantidad(cantidad)} ${unidadDe(cantidad, unidadMedida || undefined)}`
