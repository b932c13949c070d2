import { type Permiso, pedirPermiso } from '#business/consent/pedirPermiso'
import { tienePermiso } from '#nav/access/permisos'

/** Any of these rights lets somebody say that goods are gone. */
const CLAVES = ['acc.inventario.ajustar', 'acc.articulos.mutar'] as const

/** Goods that leave the stock without being sold. */
export type PermisoAjuste = Permiso<(typeof CLAVES)[number]>

export const pedirAjuste = (
  lineas: readonly string[],
  titulo = 'Merma de mercancía',
): Promise<PermisoAjuste | undefined> =>
  pedirPermiso(CLAVES.find(clave => tienePermiso(clave)) ?? CLAVES[0], { titulo, lineas })
