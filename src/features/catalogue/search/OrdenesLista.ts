import type { Articulo } from '#business/article/Articulo'

export type Comparador = (a: Articulo, b: Articulo) => number

export const compararTextos = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

export const porNombre: Comparador = (a, b) => compararTextos(a.nombre.toLowerCase(), b.nombre.toLowerCase())

interface Orden {
  articulos: readonly Articulo[]
  /** The place of each product of the list … */
  puestos: Int32Array
  /** … and the product of each place. */
  enOrden: Int32Array
}

/**
 * The catalogue in its orders. Sorting 50,000 products takes a moment, so an order is kept for as long as it holds: a
 * sale changes a product's stock, not its place by name.
 */
export class OrdenesLista {
  private ordenes = new Map<Comparador, Orden>()

  de(articulos: readonly Articulo[], comparador: Comparador): Orden {
    const conocido = this.ordenes.get(comparador)
    if (conocido && sigue(conocido.articulos, articulos, comparador)) {
      conocido.articulos = articulos
      return conocido
    }
    const enOrden = Int32Array.from(articulos.keys()).sort((a, b) => comparador(articulos[a]!, articulos[b]!))
    const puestos = new Int32Array(enOrden.length)
    for (let lugar = 0; lugar < enOrden.length; lugar++) puestos[enOrden[lugar]!] = lugar
    const orden = { articulos, puestos, enOrden }
    this.ordenes.set(comparador, orden)
    return orden
  }
}

function sigue(antes: readonly Articulo[], ahora: readonly Articulo[], comparador: Comparador): boolean {
  if (antes === ahora) return true
  if (antes.length !== ahora.length) return false
  for (let i = 0; i < ahora.length; i++) {
    if (antes[i] !== ahora[i] && comparador(antes[i]!, ahora[i]!) !== 0) return false
  }
  return true
}
