import type { FallaUbicacion } from '#platform/Ubicacion'

/** Why a device doesn't tell where it is, as it is noted and told. */
export const FALLAS: Record<FallaUbicacion, { estado: 'permiso' | 'error'; motivo: string }> = {
  apagada: { estado: 'error', motivo: 'Ubicación del equipo apagada' },
  negada: { estado: 'permiso', motivo: 'Sin permiso de ubicación' },
  sinSenal: { estado: 'error', motivo: 'El GPS no dio coordenadas' },
}
