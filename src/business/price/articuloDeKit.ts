import type { Articulo } from '../article/Articulo'
import type { ConPrecio } from './precioDeVenta'

interface ParteConCosto {
  readonly articulo: Pick<Articulo, 'precioCompra' | 'tasaIva'> | undefined
  /** In one kit. */
  readonly cantidad: number
  /** Of the batch that it comes out of. */
  readonly costo?: number
}

/** A kit as something with a price: it costs what its parts cost, and is taxed as soon as one of them is. */
export const articuloDeKit = (precioVenta: number, partes: readonly ParteConCosto[]): ConPrecio => ({
  idArticulo: 0,
  precioVenta,
  precioCompra: partes.reduce(
    (suma, { articulo, cantidad, costo }) => suma + cantidad * (costo ?? articulo?.precioCompra ?? 0),
    0,
  ),
  tasaIva:
    partes.length > 0 && partes.every(({ articulo }) => articulo && articulo.tasaIva !== '16') ? '0' : '16',
})
