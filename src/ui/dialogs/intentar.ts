import { ErrorExplicado } from '#data/records/ErrorExplicado'
import { ErrorBaseDanada, ErrorDisco } from '#platform/BaseSqlite'
import { avisoError, mostrarAviso } from './avisos'

/** Only what the machine says of itself helps the user on. */
const motivo = (error: unknown) =>
  error instanceof ErrorDisco || error instanceof ErrorBaseDanada ? error.message : 'Inténtalo otra vez.'

export const avisarFalla = (error: unknown) =>
  error instanceof ErrorExplicado
    ? mostrarAviso('Atención', error.message)
    : void avisoError(`No se pudo completar. ${motivo(error)}`, { error })

/** Does what a user asked for with a control or a key. A failure that nobody caught is told to him. */
export async function intentar<A extends unknown[]>(
  accion: ((...datos: A) => unknown) | undefined,
  ...datos: A
): Promise<void> {
  try {
    await accion?.(...datos)
  } catch (error) {
    avisarFalla(error)
  }
}
