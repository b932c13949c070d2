import type { ConVenta } from '#business/document/conVentas'
import { devolverKits } from './filasVenta'

/** What went out in kits comes back; what goes out is told with the lines. */
export const kitsConVenta: ConVenta = {
  parte: async ({ antes }) => antes && { filas: await devolverKits(antes) },
}
