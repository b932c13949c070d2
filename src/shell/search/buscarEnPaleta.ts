import { IndiceLugares, type TextosPaleta } from './IndiceLugares'
import { partir } from './palabras'

interface ResultadoBusquedaPaleta<T> {
  /** Best first. */
  entradas: T[]
  /** Nothing was found, or nothing that fits well. */
  debil: boolean
  /** How well the first one fits; from 0.8 on people say it just so. */
  puntos: number
}

/** Below this nothing has to do with the text … */
const MINIMO = 0.25
/** … or with it as much as the best one. */
const PARTE_DEL_MEJOR = 0.4
/** Below this even the best entry is a guess. */
const FIRME = 0.55

const RECORDADOS = 4
const indices = new Map<string, IndiceLugares>()

/** What is listed changes with who works here, and not from key to key. */
function indiceDe(entradas: readonly TextosPaleta[]): IndiceLugares {
  const clave = entradas.map(({ titulo }) => titulo).join('\n')
  let indice = indices.get(clave)
  if (!indice) {
    indice = new IndiceLugares(entradas)
    if (indices.size >= RECORDADOS) indices.delete(indices.keys().next().value!)
    indices.set(clave, indice)
  }
  return indice
}

export function buscarEnPaleta<T extends TextosPaleta>(
  entradas: readonly T[],
  texto: string,
  limite: number,
): ResultadoBusquedaPaleta<T> {
  const puntos = indiceDe(entradas).puntuar(texto)
  const mejor = puntos.reduce((uno, otro) => Math.max(uno, otro), 0)
  const umbral = Math.max(MINIMO, mejor * PARTE_DEL_MEJOR)
  const halladas = entradas
    .map((entrada, lugar) => ({ entrada, puntos: puntos[lugar]! }))
    .filter(({ puntos }) => puntos >= umbral)
    .sort((a, b) => b.puntos - a.puntos || (a.entrada.titulo < b.entrada.titulo ? -1 : 1))
  return {
    entradas: halladas.slice(0, limite).map(({ entrada }) => entrada),
    debil: partir(texto).length > 0 && mejor < FIRME,
    puntos: mejor,
  }
}
export type { TextosPaleta }
