import { redondear2 } from '#data/database/valores'
import type { Articulo } from '../article/Articulo'

const TASA = 0.16
const IVA = 1 + TASA

/** The VAT that a supplier puts on its cost. */
export const ivaDeCompra = ({ tasaIva }: Pick<Articulo, 'tasaIva'>): number => (tasaIva === '16' ? TASA : 0)

/** What the customer pays. Documents add VAT at one rate, so it is this one whatever the product says. */
export const precioConIva = (precio: number): number => redondear2(precio * IVA)

/**
 * What a product keeps of a price with VAT. Not in whole cents: 7 pesos would come back as 6.99 when the till adds the
 * VAT again.
 */
export const precioSinIva = (precio: number): number => Math.round((precio / IVA) * 1e6) / 1e6

/**
 * What is left of a list price, in whole cents. Where that one was typed with VAT, they are cents of what the customer
 * pays: two pieces at 18 pesos cost 36, not 36.01.
 */
export const enCentavos = (precio: number, lista: number): number =>
  lista === redondear2(lista) ? redondear2(precio) : precioSinIva(precioConIva(precio))

/**
 * What a net price in whole cents was before the cloud rounded it. Two prices with VAT may have the same cents: 6.99 and
 * 7 pesos are both 6.03. Shops ask for the rounder one.
 */
export function precioSinRedondeo(neto: number): number {
  const pagado = Math.round(precioConIva(neto) * 100)
  const posibles = [pagado, pagado + 1, pagado - 1].filter(n => redondear2(precioSinIva(n / 100)) === neto)
  const paso = [100, 50, 10, 5].find(paso => posibles.some(n => n % paso === 0)) ?? 1
  const centavos = posibles.find(n => n % paso === 0)
  return centavos === undefined ? neto : precioSinIva(centavos / 100)
}
