import { type Permiso, pedirPermiso } from '#features/access/pedirPermiso'
import { tienePermiso } from '#nav/access/permisos'

/** Either lets somebody order from suppliers. */
const CLAVES = ['mod.proveedores', 'pag.proveedores.listar'] as const

export type PermisoPedido = Permiso<(typeof CLAVES)[number]>

export const pedirPedido = (pedido: string): Promise<PermisoPedido | undefined> =>
  pedirPermiso(CLAVES.find(clave => tienePermiso(clave)) ?? CLAVES[0], {
    titulo: 'Cambiar pedidos a proveedores',
    lineas: [pedido],
  })
