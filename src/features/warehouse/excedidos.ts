import type { Articulo } from '#business/article/Articulo'
import { redondear3 } from '#data/database/valores'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import { buscar } from '#registry'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { formatearCantidad } from '#ui/text/formato'

interface Excedido {
  readonly articulo: Articulo
  readonly hay: number
  /** What would be left of it: less than nothing. */
  readonly quedan: number
}

const deAqui = ({ stock }: Articulo) => stock

/** The products of which more goes out than there is, all their lines together. */
export function excedidos(renglones: readonly Renglon[], existencia = deAqui): Excedido[] {
  const salen = new Map<string, number>()
  for (const { articulo = '', cantidad } of renglones)
    salen.set(articulo, (salen.get(articulo) ?? 0) + cantidad)
  return [...salen].flatMap(([uuid, piezas]) => {
    const articulo = buscar('ListaArticulos').porUuid(uuid)
    if (!articulo) return []
    const hay = existencia(articulo)
    const quedan = redondear3(hay - piezas)
    return quedan < 0 ? { articulo, hay, quedan } : []
  })
}

/** Thirty where three were meant, or the stock was wrong: whoever takes out more than there is says so. */
export async function confirmarSalida(renglones: readonly Renglon[], existencia = deAqui): Promise<boolean> {
  const faltan = excedidos(renglones, existencia)
  if (!faltan.length) return true
  const lineas = faltan
    .slice(0, 5)
    .map(
      ({ articulo, hay, quedan }) =>
        `Hay ${formatearCantidad(hay)} de ${articulo.nombre} y quedarían ${formatearCantidad(quedan)}.`,
    )
  if (faltan.length > lineas.length) lineas.push(`Y ${faltan.length - lineas.length} artículos más.`)
  return confirmarSiNo('¿Salen más de las que hay?', lineas.join('\n'))
}
