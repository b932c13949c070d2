import type { Articulo } from '#business/article/Articulo'
import { DESCUENTOS_USUALES, type DescuentosNivel, type TarifasGremio } from '#business/price/reglasPrecio'
import { leerRealFlexible } from '#data/database/valores'
import { buscarOpcional } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'

/** A slip may have made more of it. */
const MAXIMO = 90

/** What the shop takes off for trade customers, as its configuration has it; the usual where that tells none. */
export function leerDescuentos(valor: Readonly<Record<string, unknown>> = {}): DescuentosNivel {
  const leer = (clave: string, usual: number) => {
    const leido = leerRealFlexible(valor[clave]) ?? usual
    return leido >= 0 && leido <= MAXIMO ? leido : usual
  }
  return {
    descuentoMecanico: leer('descuento_mecanico_pct', DESCUENTOS_USUALES.descuentoMecanico),
    descuentoTaller: leer('descuento_taller_pct', DESCUENTOS_USUALES.descuentoTaller),
    descuentoFlotilla: leer('descuento_flotilla_pct', DESCUENTOS_USUALES.descuentoFlotilla),
  }
}

/** What trade customers pay for a part: its own trade prices and, without one, the shop's percentages off the list price. */
export function tarifasGremio(articulo: Articulo): TarifasGremio {
  const ficha = obtenerRefacciones().fichaDe(articulo)
  return {
    precios: ficha && {
      mecanico: ficha.precio_mecanico,
      taller: ficha.precio_taller,
      mayoreo: ficha.precio_mayoreo_refac,
    },
    descuentos: leerDescuentos(buscarOpcional('ConfiguracionNegocio')?.valorDe('refaccionaria')),
  }
}
