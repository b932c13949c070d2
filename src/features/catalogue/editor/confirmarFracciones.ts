import { confirmar } from '#ui/dialogs/dialogos'
import { formatearCantidad, leerDinero } from '#ui/text/formato'
import type { DatosArticulo } from './DatosArticulo'

/** Whether a new product may be saved as it is: half a hammer is mostly a slip. */
export async function confirmarFracciones({
  nombre,
  esServicio,
  permiteDecimales,
  existencia,
}: DatosArticulo): Promise<boolean> {
  const hay = leerDinero(existencia) ?? 0
  if (esServicio || permiteDecimales || Number.isInteger(hay)) return true
  return confirmar(
    `¿Hay ${formatearCantidad(hay)}?`,
    `${nombre} se podrá vender en fracciones, como el cable por metro.`,
    { confirmar: 'Se vende en fracciones', cancelar: 'Corregir' },
  )
}
