import { estaCancelada, esVenta, seDebe } from '#features/sales/DocumentoVenta'
import { buscarOpcional } from '#registry'
import type { Cliente } from './Cliente'

/** How many sales a customer hasn't paid in full. */
export const notasActivas = ({ idCliente }: Pick<Cliente, 'idCliente'>): number =>
  buscarOpcional('ListaVentas')
    ?.deCliente(idCliente)
    .filter(venta => esVenta(venta) && !estaCancelada(venta) && seDebe(venta)).length ?? 0
