import type { ResumenVenta } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'
import { buscar } from '#registry'

/**
 * What is still to be collected on these sales. Nobody is asked for more than he owes in all: two tills may have taken one
 * note's money, and what was too much pays for the others.
 */
export function porCobrar(ventas: readonly ResumenVenta[]): number {
  const deNotas = new Map<number, number>()
  for (const { idCliente = 0, saldoPendiente } of ventas)
    deNotas.set(idCliente, (deNotas.get(idCliente) ?? 0) + saldoPendiente)
  const clientes = buscar('ListaClientes')
  let suma = 0
  for (const [idCliente, saldo] of deNotas)
    suma += Math.min(saldo, clientes.porNumero(idCliente)?.deudaCliente ?? saldo)
  return redondear2(suma)
}
