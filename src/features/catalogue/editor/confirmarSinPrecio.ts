import { confirmar } from '#ui/dialogs/dialogos'
import type { CambiosArticulo } from '../partesArticulo'

/** Whether a product may be saved as it is: a price of nothing is mostly a slip. */
export async function confirmarSinPrecio(nombre: string, { precioVenta }: CambiosArticulo): Promise<boolean> {
  if (precioVenta !== 0) return true
  return confirmar('¿Precio en $0.00?', `${nombre} se vendería gratis.`, {
    confirmar: 'Guardar en $0.00',
    cancelar: 'Corregir',
  })
}
