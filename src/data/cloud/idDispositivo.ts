import { esUuid, nuevoUuid } from '#data/database/ids'
import { guardarCifrado, leerCifrado } from '#data/secure/AlmacenCifrado'
import { siSellado } from '#data/secure/colaSegura'
import { crearTurno } from '#platform/crearTurno'

const CLAVE = 'orvan.sync.idDispositivo'
const enTurno = crearTurno()

/** For as long as the lasting one can't be read. */
const provisional = nuevoUuid()

/** The name of this installation, for life. */
export const idDispositivo = (): Promise<string> =>
  enTurno(async () => {
    const guardado = (await leerCifrado(CLAVE, CLAVE).catch(siSellado(provisional)))?.trim().toLowerCase()
    if (guardado && esUuid(guardado)) return guardado
    const nuevo = nuevoUuid()
    await guardarCifrado(CLAVE, nuevo, CLAVE)
    return nuevo
  })
