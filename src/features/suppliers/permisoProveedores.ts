import { type Permiso, pedirPermiso, type SolicitudPermiso } from '#business/consent/pedirPermiso'
import { tienePermiso } from '#nav/access/permisos'

/** Either lets somebody keep the suppliers and order from them. */
const CLAVES = ['mod.proveedores', 'pag.proveedores.listar'] as const

export type PermisoProveedores = Permiso<(typeof CLAVES)[number]>

export const pedirProveedores = (solicitud: SolicitudPermiso): Promise<PermisoProveedores | undefined> =>
  pedirPermiso(CLAVES.find(clave => tienePermiso(clave)) ?? CLAVES[0], solicitud)
