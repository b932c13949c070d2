import type { Articulo } from '#features/catalogue/Articulo'
import type { FichaRefaccion } from './FichaRefaccion'

/** "P12" and "12" are the same aisle. */
export function normalizarUbicacion(valor: string | undefined, letra: string): string {
  const limpia = valor?.trim().toUpperCase() ?? ''
  return limpia.length >= 2 && limpia.startsWith(letra) ? limpia.slice(1) : limpia
}

/** What a location such as "P3-A12-N2-G5" says of aisle (P), shelf (A), level (N) or drawer (G). */
export function parteUbicacion(ubicacion: string, letra: string): string {
  const parte = ubicacion
    .toUpperCase()
    .split('-')
    .map(pieza => pieza.trim())
    .findLast(pieza => pieza.length >= 2 && pieza.startsWith(letra))
  return parte?.slice(1) ?? ''
}

const lugar = (campo: 'ubicacion_pasillo' | 'ubicacion_anaquel', letra: string) =>
  function lugarDe(articulo: Articulo, ficha?: FichaRefaccion): string {
    return normalizarUbicacion(ficha?.[campo] || parteUbicacion(articulo.ubicacion, letra), letra)
  }

export const pasilloDeArticulo = lugar('ubicacion_pasillo', 'P')
export const anaquelDeArticulo = lugar('ubicacion_anaquel', 'A')

/** "P3-A12-N2-G5", as far as the sheet tells. */
export const codigoGavetaFicha = (ficha: FichaRefaccion): string =>
  Object.entries({
    P: ficha.ubicacion_pasillo,
    A: ficha.ubicacion_anaquel,
    N: ficha.ubicacion_nivel,
    G: ficha.ubicacion_gaveta,
  })
    .map(([letra, valor]) => [letra, normalizarUbicacion(valor, letra)] as const)
    .filter(([, valor]) => valor)
    .map(([letra, valor]) => `${letra}${valor}`)
    .join('-')
