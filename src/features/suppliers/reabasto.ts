import type { Articulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import { redondear6, redondearFijo2 } from '#data/database/valores'

/** Something that runs short, and how much of it to buy. */
export interface RenglonReabasto {
  readonly articulo: Articulo
  /** "SIN MARCA" where nobody noted one. */
  readonly marca: string
  readonly numeroParte: string
  readonly ubicacion: string
  readonly cantidadPedir: number
  readonly inversion: number
}

type DatosPieza = Pick<FichaRefaccion, 'marca_pieza' | 'numero_parte'>

/** At its minimum or below. */
export const hayQuePedir = ({ esServicio, stock, stockMinimo }: Articulo): boolean =>
  !esServicio && stockMinimo > 0 && stock <= stockMinimo

/** Up to twice the minimum, and at least two more than it. */
export const cantidadPedir = ({ stock, stockMinimo }: Articulo): number =>
  Math.max(1, Math.ceil(redondear6(Math.max(2 * stockMinimo, stockMinimo + 2) - stock)))

/** What is missing to the minimum: as much as the money set aside should buy again. */
export const cantidadReponer = ({ stock, stockMinimo }: Articulo): number =>
  Math.min(999_999, Math.max(0, stockMinimo - stock))

export const SIN_MARCA = 'SIN MARCA'

export function calcularReabasto(
  articulos: readonly Articulo[],
  piezaDe: (articulo: Articulo) => DatosPieza | undefined,
): RenglonReabasto[] {
  return articulos
    .filter(hayQuePedir)
    .map(articulo => {
      const pieza = piezaDe(articulo)
      const cantidad = cantidadPedir(articulo)
      return {
        articulo,
        marca: pieza?.marca_pieza || SIN_MARCA,
        numeroParte: pieza?.numero_parte ?? '',
        ubicacion: articulo.ubicacion,
        cantidadPedir: cantidad,
        inversion: redondearFijo2(cantidad * Math.max(0, articulo.precioCompra)),
      }
    })
    .sort((a, b) => (a.marca === b.marca ? a.articulo.stock - b.articulo.stock : a.marca < b.marca ? -1 : 1))
}
