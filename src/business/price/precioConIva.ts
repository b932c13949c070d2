import { leerSinBlancos, redondear2, redondear4, redondear6 } from '#data/database/valores'

const TASA = 0.16
const IVA = 1 + TASA

/** 8 % is the rate along the northern and southern borders. */
export type TasaIva = '0' | '8' | '16' | 'exento'

export function normalizarTasaIva(valor: unknown): TasaIva {
  const texto = leerSinBlancos(valor).toLowerCase()
  return texto === '0' || texto === '8' || texto === 'exento' ? texto : '16'
}

interface ConTasa {
  readonly tasaIva: TasaIva
}

/** The VAT that a supplier puts on its cost. */
export const ivaDeCompra = ({ tasaIva }: ConTasa): number =>
  tasaIva === 'exento' ? 0 : Number(tasaIva) / 100

/** The rate that a line keeps, in percent; nothing where it is the one that documents have. */
export const tasaPropia = (articulo: ConTasa): number | undefined =>
  articulo.tasaIva === '16' ? undefined : ivaDeCompra(articulo) * 100

/** The shelf price that a catalogue price stands for: stored prices are "what the customer pays ÷ 1.16", whatever the rate. */
export const precioConIva = (precio: number): number => redondear2(precio * IVA)

/**
 * What a product keeps of a price with VAT. Not in whole cents: 7 pesos would come back as 6.99 when the till adds the
 * VAT again.
 */
export const precioSinIva = (precio: number): number => redondear6(precio / IVA)

/** Six decimals are the most that a price keeps: less than that beside a whole cent is rounding. */
export const sinRedondeo = (precio: number): number => {
  const centavos = redondear2(precio)
  return Math.abs(precio - centavos) < 1e-6 ? centavos : precio
}

const sinIvaPropio = (pagado: number, articulo: ConTasa): number => {
  const tasa = ivaDeCompra(articulo)
  return tasa ? redondear6(pagado / (1 + tasa)) : pagado
}

/**
 * What is left for the shop of a catalogue price, without VAT: what a line charges and a cost is compared with. Eggs at
 * $42.00 and 0 % are stored as 36.206897, and all of the 42 pesos stay in the shop.
 */
export const netoDeLista = (precio: number, articulo: ConTasa): number =>
  articulo.tasaIva === '16' ? precio : sinIvaPropio(sinRedondeo(precio * IVA), articulo)

/** The other way round. */
export const listaDeNeto = (neto: number, articulo: ConTasa): number =>
  articulo.tasaIva === '16' ? neto : precioSinIva(sinRedondeo(neto * (1 + ivaDeCompra(articulo))))

/** A cost as the supplier charges it. */
export const costoConIva = (articulo: ConTasa & { readonly precioCompra: number }): number =>
  redondear2(articulo.precioCompra * (1 + ivaDeCompra(articulo)))

/**
 * The same to the ten-thousandth, to be multiplied. Costs are kept without VAT and rounded: 22.50 is 19.3966, and a hundred of those
 * aren't 2,250.01.
 */
export function costoCobrado(neto: number, iva: number): number {
  const enCentavos = redondear2(neto * (1 + iva))
  return redondear4(enCentavos / (1 + iva)) === redondear4(neto) ? enCentavos : redondear4(neto * (1 + iva))
}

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
