import { esUuid, nuevoUuid } from '#data/database/ids'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { crearTurno } from '#platform/crearTurno'

const CLAVE = 'orvan.sync.idDispositivo'
const enTurno = crearTurno()

/** The name of this installation, for life. */
export const idDispositivo = (): Promise<string> =>
  enTurno(async () => {
    const guardado = (await leerCifrado(CLAVE, CLAVE))?.trim().toLowerCase()
    if (guardado && esUuid(guardado)) return guardado
    const nuevo = nuevoUuid()
    await guardarCifrado(CLAVE, nuevo, CLAVE)
    return nuevo
  })
