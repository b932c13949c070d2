import { avisoError } from './avisos'

export const avisarFalla = (error: unknown) =>
  void avisoError('No se pudo completar. Inténtalo otra vez.', { error })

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
