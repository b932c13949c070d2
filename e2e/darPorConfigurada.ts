import { guardarVersionTerminos } from '#data/settings/terminos'
import type { AlmacenClaveValor } from '#platform/AlmacenClaveValor'

/** Nobody asks such a shop what kind of business it is, or whether it accepts the terms. */
export async function darPorConfigurada(preferencias: AlmacenClaveValor) {
  await Promise.all([
    preferencias.guardar('onboarding.completado', true),
    guardarVersionTerminos(preferencias),
  ])
}
