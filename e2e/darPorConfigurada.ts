import { guardarVersionTerminos } from '#data/settings/terminos'
import type { AlmacenClaveValor } from '#platform/AlmacenClaveValor'

/** Nobody asks such a shop what kind of business it is, whether it accepts the terms, or how its devices work together. */
export async function darPorConfigurada(preferencias: AlmacenClaveValor) {
  await Promise.all([
    preferencias.guardar('onboarding.completado', true),
    preferencias.guardar('onboarding.rol_red_local_v1', true),
    guardarVersionTerminos(preferencias),
  ])
}
