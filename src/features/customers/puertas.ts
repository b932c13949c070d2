/** What other features may ask of the customers. */
import type { Cliente } from '#business/customer/Cliente'
import type { DatosConstanciaFiscal } from './editor/constanciaFiscal'
import type { SucursalCliente } from './ListaSucursalesCliente'

export { CampoCliente } from './CampoCliente'
export { elegirCliente } from './elegirCliente'
export { PaginaElegirCliente } from './PaginaElegirCliente'
export { abrirAltaRapidaCliente } from './quick-add/abrirAltaRapidaCliente'

/** Who somebody is for the tax authority, out of the certificate that the user picks. */
export const pedirConstancia = async (): Promise<DatosConstanciaFiscal | undefined> =>
  (await import('./editor/pedirConstancia')).pedirConstancia()

/** Names a new place of a customer, with its address and its point on the map, or changes one that he has. */
export const abrirSucursalCliente = async (
  cliente: Pick<Cliente, 'idUuid'>,
  sucursal?: SucursalCliente,
): Promise<SucursalCliente | undefined> =>
  (await import('./editor/DialogoSucursal')).abrirSucursalCliente(cliente, sucursal)
