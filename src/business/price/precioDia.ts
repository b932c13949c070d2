/** What a price leaves, where prices change every day. Cost and price on one base: both as they are paid, VAT included. */

const enCentavos = (pesos: number): number => Math.round(pesos * 100)

/** Percent of the price; nothing while there is none, or nobody knows what it costs. */
export const margenPrecio = (costo: number, precio: number): number | undefined =>
  costo > 0 && precio > 0 ? ((precio - costo) / precio) * 100 : undefined

/** The price that leaves this margin, up to the next 50 cents; 0 when there is none to suggest. */
export function precioSugerido(costo: number, margenObjetivo = 0): number {
  if (costo <= 0 || margenObjetivo <= 0) return 0
  // In whole numbers: as fractions, 80 at 20 % would come to a hair over 100, and so to 100.50.
  const resto = 10_000 - Math.min(enCentavos(margenObjetivo), 9_999)
  return Math.ceil((enCentavos(costo) * 10_000) / (resto * 50)) / 2
}

/** How much is lost with each one sold. */
export const perdidaPrecio = (costo: number, precio: number): number =>
  Math.max(enCentavos(costo) - enCentavos(precio), 0) / 100

type EstadoPrecio = 'sinDato' | 'bajoCosto' | 'bajo' | 'ok'

export function estadoPrecio(
  margenObjetivo: number | undefined,
  costo: number,
  precio: number,
): EstadoPrecio {
  if (costo <= 0 || precio <= 0) return 'sinDato'
  if (costo > precio) return 'bajoCosto'
  // Less than a cent of the price is rounding.
  return (margenObjetivo ?? 0) - margenPrecio(costo, precio)! > 1 / precio ? 'bajo' : 'ok'
}
