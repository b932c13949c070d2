import { plataforma } from '#platform/Plataforma'

/** Changes with the text of the terms of use; whoever accepted another one is asked again. */
const VERSION = '2026-12-01-vavo'
const CLAVE = 'legal.terminos_aceptados_version'

export const terminosVigentesAceptados = (): boolean => plataforma().preferencias.leer(CLAVE) === VERSION

/** Nobody has accepted any at this device: it is new. */
export const sinTerminosAceptados = (): boolean => !plataforma().preferencias.leer(CLAVE)

export const guardarVersionTerminos = (preferencias = plataforma().preferencias): Promise<void> =>
  preferencias.guardar(CLAVE, VERSION)
