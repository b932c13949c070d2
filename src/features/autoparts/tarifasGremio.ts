import type { Articulo } from '#business/article/Articulo'
import { DESCUENTOS_USUALES, type DescuentosNivel, type TarifasGremio } from '#business/price/reglasPrecio'
import { leerRealFlexible } from '#data/database/valores'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { buscar, buscarOpcional } from '#registry'
import { obtenerRefacciones } from './IndiceRefacciones'
import { ENTRADA } from './reglasRefaccionaria'

/** A slip may have made more of it. */
export const DESCUENTO_MAXIMO = 90

/** Their names in the shop's rules. */
const CLAVES = {
  descuentoMecanico: 'descuento_mecanico_pct',
  descuentoTaller: 'descuento_taller_pct',
  descuentoFlotilla: 'descuento_flotilla_pct',
} as const satisfies Record<keyof DescuentosNivel, string>

/** What the shop takes off for trade customers, as its configuration has it; the usual where that tells none. */
export function leerDescuentos(valor: Readonly<Record<string, unknown>> = {}): DescuentosNivel {
  const leer = (nivel: keyof DescuentosNivel) => {
    const leido = leerRealFlexible(valor[CLAVES[nivel]]) ?? DESCUENTOS_USUALES[nivel]
    return leido >= 0 && leido <= DESCUENTO_MAXIMO ? leido : DESCUENTOS_USUALES[nivel]
  }
  return {
    descuentoMecanico: leer('descuentoMecanico'),
    descuentoTaller: leer('descuentoTaller'),
    descuentoFlotilla: leer('descuentoFlotilla'),
  }
}

export const descuentosGremio = (): DescuentosNivel =>
  leerDescuentos(buscarOpcional('ConfiguracionNegocio')?.valorDe(ENTRADA))

/** All tills take it from now on. */
export const fijarDescuentoGremio = (nivel: keyof DescuentosNivel, porcentaje: number): Promise<void> =>
  buscar('ConfiguracionNegocio').fijarParte(ENTRADA, { [CLAVES[nivel]]: porcentaje })

/** The trade prices that a part has of its own, in a shop that sells to the trade. */
export const preciosGremio = (articulo: Articulo): TarifasGremio['precios'] =>
  moduloEnUso('niveles_precio_cliente') ? tarifasGremio(articulo).precios : undefined

/** What trade customers pay for a part: its own trade prices and, without one, the shop's percentages off the list price. */
export function tarifasGremio(articulo: Articulo): TarifasGremio {
  const ficha = obtenerRefacciones().fichaDe(articulo)
  return {
    precios: ficha && {
      mecanico: ficha.precio_mecanico,
      taller: ficha.precio_taller,
      mayoreo: ficha.precio_mayoreo_refac,
    },
    descuentos: descuentosGremio(),
  }
}
