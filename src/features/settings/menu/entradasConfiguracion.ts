import type { PerfilAcceso } from '#nav/access/PerfilAcceso'
import { cumple } from '#nav/access/permisos'
import { comoSeMuestra, lugares } from '#nav/routes/lugares'

/** What a user may set up, in the order of the menu. */
export const entradasPermitidas = (perfil: PerfilAcceso) =>
  lugares()
    .flatMap(lugar => (lugar.ajustes ? comoSeMuestra(lugar, lugar.ajustes) : []))
    .filter(entrada => cumple(entrada, perfil))
    .sort((una, otra) => una.orden - otra.orden)
