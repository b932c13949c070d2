import type { FallaUbicacion } from '#platform/Ubicacion'

/** Why a device doesn't tell where it is, as it is noted and told. */
export const FALLAS: Record<FallaUbicacion, { estado: 'permiso' | 'error'; motivo: string }> = {
  apagada: { estado: 'error', motivo: 'Ubicación del equipo apagada' },
  negada: { estado: 'permiso', motivo: 'Sin permiso de ubicación' },
  sinSenal: { estado: 'error', motivo: 'El GPS no dio coordenadas' },
}

/** What its user can do about it. */
export const QUE_HACER: { [falla in FallaUbicacion]?: { titulo: string; mensaje: string } } = {
  apagada: { titulo: 'GPS apagado', mensaje: 'Activa la ubicación del dispositivo.' },
  negada: {
    titulo: 'Sin permiso de ubicación',
    mensaje: 'El equipo no ve dónde andas. Permítela en los ajustes de este sitio; puedes seguir trabajando.',
  },
}
