import { plataforma } from '#platform/Plataforma'

const COMPLETADO = 'onboarding.completado'
const HUELLAS = [COMPLETADO, 'onboarding.catalogo_cargado', 'onboarding.tipo_negocio', 'vavo.modulos']

/** Nobody has said yet what kind of business this device is for. */
export const requiereAsistenteInicial = (): boolean =>
  !HUELLAS.some(clave => plataforma().preferencias.leer(clave))

/** It was taken for settled elsewhere, and isn't. */
export const olvidarAsistenteInicial = (): Promise<void> => plataforma().preferencias.quitar(COMPLETADO)
