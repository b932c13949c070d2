import { redondear3 } from '#data/database/valores'
import type { Renglon } from '#features/catalogue/lines/Renglon'
import type { Renglones } from '#features/catalogue/puertas'
import { confirmarSiNo } from '#ui/dialogs/dialogos'
import { contar } from '#ui/lists/NombreRegistros'
import { formatearCantidad } from '#ui/text/formato'

interface Excedido {
  /** With its size. */
  readonly nombre: string
  readonly hay: number
  /** What would be left of it: less than nothing. */
  readonly quedan: number
}

/** The products, or sizes of them, of which more goes out than there is, all their lines together. */
export function excedidos<R extends Renglon>(
  renglones: Renglones<R>,
  existencia: (renglon: R) => number = renglones.stockDe,
): Excedido[] {
  const salen = new Map<string, { renglon: R; piezas: number }>()
  for (const renglon of renglones.todos) {
    const { articulo = '', variante = articulo, cantidad } = renglon
    salen.set(variante, { renglon, piezas: (salen.get(variante)?.piezas ?? 0) + cantidad })
  }
  return [...salen.values()].flatMap(({ renglon, piezas }) => {
    if (!renglones.articuloDe(renglon)) return []
    const hay = existencia(renglon)
    const quedan = redondear3(hay - piezas)
    return quedan < 0 ? { nombre: renglones.nombreDe(renglon), hay, quedan } : []
  })
}

/** Thirty where three were meant, or the stock was wrong: whoever takes out more than there is says so. */
export const confirmarSalida = <R extends Renglon>(
  renglones: Renglones<R>,
  existencia?: (renglon: R) => number,
): Promise<boolean> => confirmarExcedidos(excedidos(renglones, existencia))

export async function confirmarExcedidos(faltan: readonly Excedido[]): Promise<boolean> {
  if (!faltan.length) return true
  const lineas = faltan
    .slice(0, 5)
    .map(
      ({ nombre, hay, quedan }) =>
        `Hay ${formatearCantidad(hay)} de ${nombre} y quedarían ${formatearCantidad(quedan)}.`,
    )
  if (faltan.length > lineas.length)
    lineas.push(`Y ${contar(faltan.length - lineas.length, ['artículo', 'artículos'])} más.`)
  return confirmarSiNo('¿Salen más de las que hay?', lineas.join('\n'))
}
