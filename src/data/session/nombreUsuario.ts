import { buscarOpcional } from '#registry'

/** Whoever is at this device, as papers and records name him. */
export function nombreUsuario(): string {
  const { nombreCompleto, usuario } = buscarOpcional('EstadoSesion')?.usuarioActual ?? {}
  return nombreCompleto || usuario || ''
}
