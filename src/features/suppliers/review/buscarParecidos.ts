import type { Articulo } from '#business/article/Articulo'
import { normalizarTexto } from '#business/article/textosBusqueda'
import { buscarEscrito } from '#features/catalogue/puertas'

const palabrasDe = (texto: string) => normalizarTexto(texto).match(/\p{L}{3,}/gu) ?? []

/** What a line of an invoice may mean. A search forgives more than a paper needs: "libro" isn't "giro libre". */
export function buscarParecidos(descripcion: string): readonly Articulo[] {
  const { articulos, como } = buscarEscrito(descripcion)
  if (como === 'codigo' || como === 'palabras') return articulos
  const pedidas = palabrasDe(descripcion)
  return articulos.filter(({ nombre }) =>
    palabrasDe(nombre).some(una => pedidas.some(otra => una.startsWith(otra) || otra.startsWith(una))),
  )
}
