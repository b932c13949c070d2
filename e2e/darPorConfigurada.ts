import { guardarVersionTerminos } from '#data/settings/terminos'
import type { AlmacenClaveValor } from '#platform/AlmacenClaveValor'

/** Nobody asks such a shop what kind of business it is, whether it accepts the terms, how its devices work together, or shows it around. */
export async function darPorConfigurada(preferencias: AlmacenClaveValor) {
  await Promise.all([
    preferencias.guardar('onboarding.completado', true),
    preferencias.guardar('onboarding.rol_red_local_v1', true),
    guardarVersionTerminos(preferencias),
    preferencias.guardar('app.cotizacion.pie.revisado', true),
    preferencias.guardar('app.telemetria.aviso_visto', true),
    preferencias.guardar('ux.novedades_version_vista', 9999),
    // Its prices are typed without VAT.
    preferencias.guardar('app.ventas.teclea_precios_con_iva', false),
    preferencias.guardar('vavo.recorridos_vistos', ['primera_venta']),
  ])
}
