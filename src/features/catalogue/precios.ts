import { redondear2 } from '#data/database/valores'

const IVA = 1.16

/** What the customer pays. Documents add VAT at one rate, so it is this one whatever the product says. */
export const precioConIva = (precio: number): number => redondear2(precio * IVA)

/**
 * What a product keeps of a price with VAT. Not in whole cents: 7 pesos would come back as 6.99 when the till adds the
 * VAT again.
 */
export const precioSinIva = (precio: number): number => Math.round((precio / IVA) * 1e6) / 1e6
