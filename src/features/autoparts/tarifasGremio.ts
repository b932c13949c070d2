import type { Articulo } from '#business/article/Articulo'
import type { TarifasGremio } from '#business/price/reglasPrecio'
import { obtenerRefacciones } from './IndiceRefacciones'
import { politicaRefacciones } from './politicaRefacciones'

/** What trade customers pay for a part: its own trade prices and, without one, the shop's percentages off the list price. */
export function tarifasGremio(articulo: Articulo): TarifasGremio {
  const ficha = obtenerRefacciones().fichaDe(articulo)
  const politica = politicaRefacciones()
  return {
    precios: ficha && {
      mecanico: ficha.precio_mecanico,
      taller: ficha.precio_taller,
      mayoreo: ficha.precio_mayoreo_refac,
    },
    descuentos: {
      descuentoMecanico: politica.descuento_mecanico_pct,
      descuentoTaller: politica.descuento_taller_pct,
      descuentoFlotilla: politica.descuento_flotilla_pct,
    },
  }
}
