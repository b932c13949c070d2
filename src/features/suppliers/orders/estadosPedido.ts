/*
 * Describes the three states of a supplier order for the lists that show them, with labels,
 * filters and the actions between them. Each action names the states it is offered in, never its
 * own target, and goes through pasarA, which asks for permission before the service writes the
 * change.
 */
import { buscar } from '#registry'
import { EstadosRegistro } from '#ui/lists/EstadosRegistro'
import { type EstadoPedidoProveedor, nombrePedido, type PedidoProveedor } from './PedidoProveedor'
import { pedirPedido } from './permisoPedido'

const pasarA = (estado: EstadoPedidoProveedor) => async (pedido: PedidoProveedor) => {
  const permiso = await pedirPedido(nombrePedido(pedido))
  // Without permission the order keeps its state. The service is looked up on each use, so this
  // module can load before it is registered.
  if (permiso) await buscar('ServicioPedidosProveedor').cambiar(pedido, { estado }, permiso)
}

/** How an order stands, and how it gets from one state into the other. */
export const estadosPedido = new EstadosRegistro<PedidoProveedor, EstadoPedidoProveedor>({
  de: ({ estado }) => estado,
  estados: {
    ABIERTO: {
      etiqueta: 'Abierto',
      filtro: 'Abiertos',
      sinNada: 'No hay pedidos abiertos',
      tono: 'dato',
    },
    COMPLETADO: { etiqueta: 'Completado', filtro: 'Completados', tono: 'exito' },
    CANCELADO: { etiqueta: 'Cancelado', filtro: 'Cancelados' },
  },
  acciones: [
    {
      en: ['ABIERTO', 'CANCELADO'],
      icono: 'task_alt',
      etiqueta: 'Marcar pedido como completado',
      hacer: pasarA('COMPLETADO'),
    },
    {
      en: ['COMPLETADO', 'CANCELADO'],
      icono: 'lock_open',
      etiqueta: 'Reabrir pedido',
      hacer: pasarA('ABIERTO'),
    },
    {
      en: ['ABIERTO', 'COMPLETADO'],
      icono: 'cancel',
      etiqueta: 'Cancelar pedido',
      hacer: pasarA('CANCELADO'),
    },
  ],
  titulo: 'Pedidos',
})
