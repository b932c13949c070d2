import { buscar } from '#registry'

/** What a card shows of a customer. */
export interface ClienteVisible {
  readonly idCliente: number
  readonly nombreCliente: string
  readonly aliasCliente: string
  readonly nombreFacturacion: string
}

export const nombreVisible = ({ aliasCliente, nombreCliente }: ClienteVisible): string =>
  aliasCliente.trim() || nombreCliente.trim()

/** Only where it says something new. */
export function facturacionVisible(cliente: ClienteVisible): string {
  const legal = cliente.nombreFacturacion.trim()
  return legal.toLocaleLowerCase('es-MX') === nombreVisible(cliente).toLocaleLowerCase('es-MX') ? '' : legal
}

/** What else he is called: who is known as "Don Beto" is Roberto Pérez, or has invoices made out to a company. */
export function otroNombre(cliente: ClienteVisible): string {
  const nombre = cliente.nombreCliente.trim()
  const dicho = nombreVisible(cliente).toLocaleLowerCase('es-MX')
  return nombre.toLocaleLowerCase('es-MX') === dicho ? facturacionVisible(cliente) : nombre
}

/** All that somebody may look for him by (UUID), whatever a row calls him: "Don Beto" is found as Roberto Pérez, too. */
export function todosSusNombres(uuid: string): string {
  const cliente = uuid ? buscar('ListaClientes').guardado(uuid) : undefined
  return cliente
    ? [cliente.aliasCliente, cliente.nombreCliente, cliente.nombreFacturacion].join(' ').trim()
    : ''
}

/** "Juan Pérez López" is JP, "Juan" is JU, nobody is "?". */
export function inicialesCliente(texto: string): string {
  const [primera, segunda] = texto.trim().split(/\s+/)
  if (!primera) return '?'
  const letras = segunda
    ? [...primera].slice(0, 1).concat([...segunda].slice(0, 1))
    : [...primera].slice(0, 2)
  return letras.join('').toLocaleUpperCase('es-MX')
}

/** Customers are kept in capitals. */
export const mayusculas = (texto: string): string => texto.trim().toLocaleUpperCase('es-MX')
