import type { Cliente } from './Cliente'

export const PUBLICO_GENERAL = 'PUBLICO GENERAL'

const NOMBRES = [PUBLICO_GENERAL, 'PUBLICO EN GENERAL', 'PÚBLICO GENERAL', 'PÚBLICO EN GENERAL']
export const RFC_GENERICOS = ['XAXX010101000', 'XEXX010101000']

/** Whoever has no RFC of his own is given one of these: it tells nobody from anybody. */
export const esRfcGenerico = (rfc: string) => RFC_GENERICOS.includes(rfc.trim().toUpperCase())

/** Whether a name stands for whoever walks in. */
export const esNombrePublicoGeneral = (nombre: string) =>
  NOMBRES.includes(nombre.trim().toUpperCase().replace(/\s+/g, ' '))

type DatosComprador = Pick<
  Cliente,
  'idCliente' | 'nombreCliente' | 'aliasCliente' | 'nombreFacturacion' | 'rfcCliente'
>

/** Whether a customer record stands for the general public. A name of its own counts more than a generic RFC. */
export function esClientePublicoGeneral(cliente: DatosComprador | undefined): boolean {
  if (!cliente || cliente.idCliente <= 0) return true
  const mostrado = cliente.aliasCliente.trim() || cliente.nombreCliente.trim()
  if (mostrado && !esNombrePublicoGeneral(mostrado)) return false
  return esRfcGenerico(cliente.rfcCliente) || esNombrePublicoGeneral(mostrado || cliente.nombreFacturacion)
}
