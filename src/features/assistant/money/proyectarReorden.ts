import type { Articulo } from '#business/article/Articulo'
import { redondear2, redondear3 } from '#data/database/valores'
import { codigoDeArticulo } from '#features/autoparts/nombreConClave'
import { cantidadReponer } from '#features/suppliers/reabasto'

/** What was sold in so many days tells what the next two weeks take. */
export const DIAS_VENDIDOS = 30
const DIAS_POR_VENIR = 14
const MAXIMO = 999_999

/** Something to order before it runs out. */
export interface LineaReorden {
  readonly articulo: Articulo
  readonly cantidad: number
  /** There is none left. */
  readonly urgente: boolean
  readonly costo: number
}

/** A piece can't be ordered in part; what is sold by weight can. */
const entera = ({ permiteDecimales }: Articulo, cantidad: number) =>
  permiteDecimales ? redondear3(cantidad) : Math.ceil(redondear3(cantidad))

const falta = (articulo: Articulo, vendidas: number) =>
  articulo.stockMinimo > 0
    ? cantidadReponer(articulo)
    : Math.min(MAXIMO, (vendidas / DIAS_VENDIDOS) * DIAS_POR_VENIR - articulo.stock)

/**
 * Up to its minimum, or to what two weeks sell where nobody set one. `vendidas` is what went in those days, by UUID. What
 * has run out comes first, then what most is missing of.
 */
export function proyectarReorden(
  articulos: readonly Articulo[],
  vendidas: ReadonlyMap<string, number>,
): LineaReorden[] {
  return articulos
    .flatMap(articulo => {
      const necesita = articulo.esServicio ? 0 : falta(articulo, vendidas.get(articulo.idUuid) ?? 0)
      const cantidad = necesita > 0 ? entera(articulo, necesita) : 0
      if (!cantidad) return []
      const costo = redondear2(cantidad * Math.max(0, articulo.precioCompra))
      return [{ articulo, cantidad, urgente: articulo.stock <= 0, costo }]
    })
    .sort((uno, otro) => Number(otro.urgente) - Number(uno.urgente) || otro.cantidad - uno.cantidad)
}

/** What to order, to be sent to whoever sells it. */
export const textoPedidoReorden = (renglones: readonly LineaReorden[]): string =>
  [
    'Pedido sugerido por proyección de reorden (revisar antes de enviar):',
    ...renglones.map(
      ({ articulo, cantidad, urgente }) =>
        `- ${[codigoDeArticulo(articulo), articulo.nombre].filter(Boolean).join(': ')} × ${cantidad}${urgente ? ' (urgente)' : ''}`,
    ),
  ].join('\n')
