import { buscarOpcional } from '#registry'

/** The cloud's language that this program speaks, whichever its own version is. */
export const VERSION_HABLADA = { 'X-Version-App': '0.1.0' }

/** Letters without their marks, a dash for a middle dot, and `_` for whatever a header can't hold. */
export const limpiarValorCabecera = (texto: string): string =>
  texto
    .trim()
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .replaceAll('·', '-')
    .replace(/[^ -~]/g, '_')
    .trim()

/** Which of the shop's stations asks. */
export function encabezadosOrigen(): Record<string, string> {
  const origen = buscarOpcional('ServicioRedLocal')?.origenActual
  if (!origen) return {}
  const id = limpiarValorCabecera(origen.origenEquipoId)
  const nombre = limpiarValorCabecera(origen.origenNombre)
  return {
    'X-Tiendora-Origen-Canal': origen.origenCanal,
    'X-Tiendora-Rama-Version': origen.ramaVersion,
    ...(id && { 'X-Tiendora-Origen-Equipo-Id': id }),
    ...(nombre && { 'X-Tiendora-Origen-Nombre': nombre }),
  }
}
