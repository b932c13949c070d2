import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { buscar } from '#registry'

const ACENTOS: Readonly<Record<string, string>> = {
  a: '[aáàâä]',
  e: '[eéèêë]',
  i: '[iíìîï]',
  o: '[oóòôö]',
  u: '[uúùûü]',
  n: '[nñ]',
}

/** Finds a word as people write it. To take the accents off fifty thousand descriptions would hold up the next key. */
const comoSeEscribe = (palabra: string) =>
  new RegExp(
    palabra.replace(/[^\p{L}\d]/gu, '\\$&').replace(/[aeioun]/g, letra => ACENTOS[letra]!),
    'i',
  )

/** Products that tell it only in their description: asked for where nothing else has what was typed. */
export function enDescripciones(buscado: string): readonly Articulo[] {
  const palabras = normalizarTexto(buscado).split(/\s+/).filter(Boolean)
  if (!palabras.some(({ length }) => length > 2)) return []
  const formas = palabras.map(comoSeEscribe)
  return buscar('ListaArticulos').todos.filter(({ descripcion = '' }) => {
    if (!formas.every(forma => forma.test(descripcion))) return false
    // "strong" may be no word of it.
    const texto = descripcion.replace(/<[^>]*>/g, ' ')
    return formas.every(forma => forma.test(texto))
  })
}
