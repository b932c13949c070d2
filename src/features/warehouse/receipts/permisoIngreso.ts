import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { tienePermiso } from '#nav/access/permisos'

/** Any of these rights lets somebody receive goods: who keeps the stock, the catalogue or the suppliers. */
const CLAVES = [
  'acc.inventario.ajustar',
  'acc.articulos.mutar',
  'pag.articulos.editar',
  'mod.proveedores',
  'pag.proveedores.listar',
] as const

/** Goods that come in change stock, costs and debts. */
export type PermisoIngreso = Permiso<(typeof CLAVES)[number]>

export const pedirIngreso = (lineas: readonly string[]): Promise<PermisoIngreso | undefined> =>
  pedirPermiso(CLAVES.find(clave => tienePermiso(clave)) ?? CLAVES[0], {
    titulo: 'Ingresar mercancía',
    lineas,
  })
