import { crearTurno } from '#platform/crearTurno'
import { ErrorSellado } from '#platform/ErrorSellado'
import { type Plataforma, plataforma } from '#platform/Plataforma'

type ConSecretos = Pick<Plataforma, 'secretos'>

const estorbo = /PathAccessException|FileSystemException|errno = 32|EBUSY|EPERM/
/** What the secure store says when it can't open what it holds. */
export const ILEGIBLE = /bad_decrypt|badpadding|bad padding|javax\.crypto|openssl_internal/i

const enOrden = crearTurno()

/** Runs one operation of the secure store at a time, in the order asked for. A file in use is tried again. */
export const colaSegura = <T>(operacion: () => Promise<T>): Promise<T> => enOrden(() => intentar(operacion))

async function intentar<T>(operacion: () => Promise<T>, reintentos = 0): Promise<T> {
  try {
    return await operacion()
  } catch (error) {
    if (reintentos === 3 || !estorbo.test(String(error))) throw error
    await new Promise(seguir => setTimeout(seguir, 25 * (reintentos + 1)))
    return intentar(operacion, reintentos + 1)
  }
}

/** `leerCifrado(x).catch(siSellado(otro))`: where a value that can't be opened protects nothing. */
export const siSellado =
  <T>(valor: T) =>
  (error: unknown): T => {
    if (error instanceof ErrorSellado) return valor
    throw error
  }

/** A secret, or nothing. One that this machine can no longer decrypt stays where it is. */
export const leerSeguro = (
  clave: string,
  { secretos }: ConSecretos = plataforma(),
): Promise<string | undefined> =>
  colaSegura(async () => {
    try {
      return await secretos.leer(clave)
    } catch (error) {
      throw ILEGIBLE.test(String(error)) ? new ErrorSellado() : error
    }
  })

export const guardarSeguro = (
  clave: string,
  valor: string,
  { secretos }: ConSecretos = plataforma(),
): Promise<void> => colaSegura(() => secretos.guardar(clave, valor))

export const borrarSeguro = (clave: string, { secretos }: ConSecretos = plataforma()): Promise<void> =>
  colaSegura(() => secretos.borrar(clave))
