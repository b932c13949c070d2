import type { Articulo } from '../article/Articulo'
import type { Kit } from '../article/Kit'
import type { TasaIva } from './precioConIva'
import { ivaDeCompra } from './precioConIva'
import type { ConPrecio } from './precioDeVenta'

interface ParteConCosto {
  readonly articulo: Pick<Articulo, 'precioCompra' | 'tasaIva'> | undefined
  /** In one kit. */
  readonly cantidad: number
  /** Of the batch that it comes out of. */
  readonly costo?: number
}

function tasaDeKit(partes: readonly ParteConCosto[]): TasaIva {
  const tasas = partes.map(({ articulo }) => (articulo ? ivaDeCompra(articulo) : 0.16))
  const mayor = tasas.length ? Math.max(...tasas) : 0.16
  return mayor === 0 ? '0' : mayor === 0.08 ? '8' : '16'
}

/**
 * A kit as something with a price: it costs what its parts cost, and is taxed as soon as one of them is, unless it has a
 * rate of its own.
 */
export const articuloDeKit = (
  { precioVenta, tasaIva }: Pick<Kit, 'precioVenta' | 'tasaIva'>,
  partes: readonly ParteConCosto[],
): ConPrecio => ({
  idUuid: '',
  precioVenta,
  precioCompra: partes.reduce(
    (suma, { articulo, cantidad, costo }) => suma + cantidad * (costo ?? articulo?.precioCompra ?? 0),
    0,
  ),
  tasaIva: tasaIva ?? tasaDeKit(partes),
})
