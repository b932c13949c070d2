import { crearTurno } from '#platform/crearTurno'
import { plataforma } from '#platform/Plataforma'

const estorbo = /PathAccessException|FileSystemException|errno = 32|EBUSY|EPERM/
const ilegible = /bad_decrypt|badpadding|bad padding|javax\.crypto|openssl_internal/i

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

/** A secret, or nothing. One that this machine can no longer decrypt is given up and counts as missing. */
export const leerSeguro = (clave: string): Promise<string | undefined> =>
  colaSegura(async () => {
    const { secretos } = plataforma()
    try {
      return await secretos.leer(clave)
    } catch (error) {
      if (!ilegible.test(String(error))) throw error
      await secretos.borrar(clave).catch(() => {})
      return undefined
    }
  })

export const guardarSeguro = (clave: string, valor: string): Promise<void> =>
  colaSegura(() => plataforma().secretos.guardar(clave, valor))

export const borrarSeguro = (clave: string): Promise<void> =>
  colaSegura(() => plataforma().secretos.borrar(clave))
