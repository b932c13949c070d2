import type { Articulo } from '#business/article/Articulo'
import { lugaresDeAntes, SUELTOS } from './lugaresDeAntes'

export type Comparador = (a: Articulo, b: Articulo) => number

export const compararTextos = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

export const porNombre: Comparador = (a, b) => compararTextos(a.nombre.toLowerCase(), b.nombre.toLowerCase())

interface Orden {
  articulos: readonly Articulo[]
  /** Their places in the list. */
  enOrden: Int32Array
}

/**
 * The catalogue in its orders. Sorting 50,000 products takes a moment, so an order is kept for as long as it holds: a
 * sale changes a product's stock, not its place by name.
 */
export class OrdenesLista {
  private ordenes = new Map<Comparador, Orden>()

  de(articulos: readonly Articulo[], comparador: Comparador): Int32Array {
    const conocido = this.ordenes.get(comparador)
    if (conocido && sigue(conocido.articulos, articulos, comparador)) {
      conocido.articulos = articulos
      return conocido.enOrden
    }
    const enOrden = (conocido && recolocar(conocido, articulos, comparador)) ?? ordenar(articulos, comparador)
    this.ordenes.set(comparador, { articulos, enOrden })
    return enOrden
  }
}

function ordenar(articulos: readonly Articulo[], comparador: Comparador): Int32Array {
  const lugares = Int32Array.from(articulos.keys())
  if (comparador !== porNombre) return lugares.sort((a, b) => comparador(articulos[a]!, articulos[b]!))
  // Each name is made small once, not at each of a million comparisons: a phone would stand still meanwhile.
  const nombres = articulos.map(({ nombre }) => nombre.toLowerCase())
  return lugares.sort((a, b) => compararTextos(nombres[a]!, nombres[b]!))
}

/** Puts the few that came or changed into an order that holds for all others. Products keep their places among each other. */
function recolocar(
  { articulos: antes, enOrden }: Orden,
  articulos: readonly Articulo[],
  comparador: Comparador,
): Int32Array | undefined {
  const deAntes = lugaresDeAntes(antes, articulos, ({ idArticulo }) => idArticulo)
  if (!deAntes) return undefined
  const lugares = new Int32Array(antes.length).fill(-1)
  const sueltos: number[] = []
  for (let i = 0; i < articulos.length; i++) {
    const [articulo, anterior] = [articulos[i]!, antes[deAntes[i]!]]
    if (anterior && (articulo === anterior || comparador(articulo, anterior) === 0)) lugares[deAntes[i]!] = i
    else if (sueltos.push(i) > SUELTOS) return undefined
  }

  const orden = new Int32Array(articulos.length)
  let largo = 0
  for (const i of enOrden) if (lugares[i]! >= 0) orden[largo++] = lugares[i]!
  for (const suelto of sueltos) {
    let [desde, hasta] = [0, largo]
    while (desde < hasta) {
      const medio = (desde + hasta) >>> 1
      const lugar = orden[medio]!
      // Equal ones stay as they are in the list.
      if ((comparador(articulos[lugar]!, articulos[suelto]!) || lugar - suelto) < 0) desde = medio + 1
      else hasta = medio
    }
    orden.copyWithin(desde + 1, desde, largo++)
    orden[desde] = suelto
  }
  return orden
}

function sigue(antes: readonly Articulo[], ahora: readonly Articulo[], comparador: Comparador): boolean {
  if (antes === ahora) return true
  if (antes.length !== ahora.length) return false
  for (let i = 0; i < ahora.length; i++) {
    if (antes[i] !== ahora[i] && comparador(antes[i]!, ahora[i]!) !== 0) return false
  }
  return true
}
