import type { TipoAutorizacionOperacion } from '#data/session/PoliticaAutorizaciones'
import { FACULTADES } from './facultades'
import { pedirPermiso } from './pedirPermiso'

export { puedeSinAutorizacion } from './pedirPermiso'

/** Whether one of the three faculties of a seller is granted, where nobody keeps the proof of it. */
export const estaAutorizado = async (
  lineas: readonly string[],
  tipo: TipoAutorizacionOperacion,
  mensaje?: string,
): Promise<boolean> => {
  const { clave, titulo } = FACULTADES[tipo]
  return (await pedirPermiso(clave, { titulo, lineas, mensaje })) !== undefined
}
