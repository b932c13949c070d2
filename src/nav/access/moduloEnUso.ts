import { buscarOpcional } from '#registry'

/** Whether the business has this module switched on now. */
export const moduloEnUso = (clave: string): boolean =>
  buscarOpcional('ServicioModulos')?.activo(clave) ?? false

/** Whether the business has switched this off. As long as nobody knows its switches, nothing is off. */
export function moduloApagado(clave: string | undefined): boolean {
  const interruptores = buscarOpcional('ServicioModulos')?.interruptores ?? {}
  return Boolean(clave) && Object.keys(interruptores).length > 0 && interruptores[clave!] !== true
}
