import type { Articulo } from '#business/article/Articulo'
import { redondear3 } from '#data/database/valores'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { buscar } from '#registry'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'

interface Excedido {
  readonly articulo: Articulo
  /** What would be left of it: less than nothing. */
  readonly quedan: number
}

/** The products of which more goes out than there is, all their lines together. */
export function excedidos(renglones: readonly Renglon[]): Excedido[] {
  const salen = new Map<string, number>()
  for (const { articulo = '', cantidad } of renglones)
    salen.set(articulo, (salen.get(articulo) ?? 0) + cantidad)
  return [...salen].flatMap(([uuid, piezas]) => {
    const articulo = buscar('ListaArticulos').porUuid(uuid)
    const quedan = redondear3((articulo?.stock ?? 0) - piezas)
    return articulo && quedan < 0 ? { articulo, quedan } : []
  })
}

/** Thirty where three were meant, or the stock was wrong: whoever takes out more than there is says so. */
export async function confirmarSalida(renglones: readonly Renglon[]): Promise<boolean> {
  const faltan = excedidos(renglones)
  if (!faltan.length) return true
  const lineas = faltan
    .slice(0, 5)
    .map(
      ({ articulo, quedan }) =>
        `Hay ${formatearCantidad(articulo.stock)} de ${articulo.nombre} y quedarían ${formatearCantidad(quedan)}.`,
    )
  if (faltan.length > lineas.length) lineas.push(`Y ${faltan.length - lineas.length} artículos más.`)
  return confirmarSiNo('¿Salen más de las que hay?', lineas.join('\n'))
}
