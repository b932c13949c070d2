import { buscarOpcional } from '#registry'
import { NOMBRE_NEGOCIO } from './ajustes'

/** As it calls itself on its tickets; a shop that nobody has named here is called as its account calls it. */
export function nombreDelNegocio(): string {
  const nombre = buscarOpcional('PreferenciasApp')?.empresaNombre.trim()
  if (nombre && nombre !== NOMBRE_NEGOCIO) return nombre
  const acceso = buscarOpcional('EstadoAcceso')
  // Whoever has left his account works in a shop of its own.
  return acceso?.cuentaLigada ? acceso.nombreNegocio : ''
}
