import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto, raizDe } from '#business/article/textosBusqueda'
import { buscarEscrito } from '#features/catalogue/puertas'

/** "Galletas" is "galleta", and "roja" is "rojo"; "libre" is no "libro". */
const palabrasDe = (texto: string) =>
  (normalizarTexto(texto).match(/\p{L}{3,}/gu) ?? []).map(palabra =>
    palabra.replace(/s$/, '').replace(/a$/, 'o'),
  )

/** What a line of an invoice may mean. A search forgives more than a paper needs: "libro" isn't "giro libre". */
export function buscarParecidos(descripcion: string): readonly Articulo[] {
  const { articulos, como } = buscarEscrito(descripcion)
  if (como === 'codigo') return articulos
  const comparten = (nombre: string, esComun: (una: string, otra: string) => boolean) =>
    palabrasDe(nombre).some(una => palabrasDe(descripcion).some(otra => esComun(una, otra)))
  return articulos.filter(
    ({ nombre }) =>
      comparten(nombre, (una, otra) => una.startsWith(otra) || otra.startsWith(una)) ||
      // It was found by another name for it.
      (como === 'palabras' && !comparten(nombre, (una, otra) => raizDe(una) === raizDe(otra))),
  )
}

/**
 * With what somebody begins who looks for the product himself. A paper has more words than our names, and all of them together mostly
 * find nothing: then the first one that does. `menos`: what stands there already, and isn't it.
 */
export function porDondeBuscar(descripcion: string, menos?: number): string {
  const entera = descripcion.trim()
  const palabras = entera.split(/\s+/).filter(palabra => /\p{L}{3}/u.test(palabra))
  const halla = (texto: string) => buscarParecidos(texto).some(({ idArticulo }) => idArticulo !== menos)
  return [entera, ...palabras].find(halla) ?? entera
}
