/*
 * Asks for leave to change supplier orders, under the permission that covers suppliers.
 */
import { type PermisoProveedores, pedirProveedores } from '../permisoProveedores'

export type PermisoPedido = PermisoProveedores

export const pedirPedido = (pedido: string): Promise<PermisoPedido | undefined> =>
  pedirProveedores({ titulo: 'Cambiar pedidos a proveedores', lineas: [pedido] })
