import { plataforma } from '#platform/Plataforma'

const HUELLAS = [
  'onboarding.completado',
  'onboarding.catalogo_cargado',
  'onboarding.tipo_negocio',
  'vavo.modulos',
]

/** Nobody has said yet what kind of business this device is for. */
export const requiereAsistenteInicial = (): boolean =>
  !HUELLAS.some(clave => plataforma().preferencias.leer(clave))
