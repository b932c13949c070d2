import { plataforma } from '#platform/Plataforma'

const CLAVE = 'app.telemetria.aviso_visto'

/** Whether somebody at this device has read what is sent to the maker. */
export const privacidadAvisada = (): boolean => plataforma().preferencias.leer(CLAVE) === true

export const guardarPrivacidadAvisada = (preferencias = plataforma().preferencias): Promise<void> =>
  preferencias.guardar(CLAVE, true)
