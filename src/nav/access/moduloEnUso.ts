import { buscarOpcional } from '#registry'

/** Whether the business has this module switched on now. */
export const moduloEnUso = (clave: string): boolean =>
  buscarOpcional('ServicioModulos')?.activo(clave) ?? false
