import type { ConVenta } from '#business/document/conVentas'
import { ofrecerEnvases } from './ofrecerEnvases'

/** Crates and bottles that the customer takes along. */
export const envasesConVenta: ConVenta = {
  despues: ({ antes, ahora }) => !antes && ofrecerEnvases({ idCliente: ahora?.idCliente }),
}
