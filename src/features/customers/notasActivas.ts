import type { Cliente } from '#business/customer/Cliente'
import { estaCancelada, esVenta, seDebe } from '#business/document/DocumentoVenta'
import { buscarOpcional } from '#registry'

/** How many sales a customer hasn't paid in full. */
export const notasActivas = ({ idCliente }: Pick<Cliente, 'idCliente'>): number =>
  buscarOpcional('ListaVentas')
    ?.deCliente(idCliente)
    .filter(venta => esVenta(venta) && !estaCancelada(venta) && seDebe(venta)).length ?? 0
