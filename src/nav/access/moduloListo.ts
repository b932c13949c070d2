import { lugares } from '#nav/routes/lugares'
import { moduloDelCatalogo } from './modulos'

/** Whether there is anything behind a switch: pages that are still to be built make it work by themselves. */
export const moduloListo = (clave: string): boolean =>
  moduloDelCatalogo(clave)?.dentro === true ||
  lugares().some(({ modulo, pagina }) => modulo === clave && pagina !== undefined)
