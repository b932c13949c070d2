/*
 * Pins the price of a stay at the minutes where it changes: end of tolerance, first hour, each
 * fraction, the daily limit and the turn of a day. Every case goes through cobrar, which lets a
 * row replace single rates.
 */
import { expect, it } from 'vitest'
import type { TipoVehiculo } from './Boleto'
import { calcularCobro } from './calcularCobro'
import type { Tarifa } from './Tarifa'

const tarifa: Tarifa = {
  idUuid: 't',
  primeraHora: 25,
  costoFraccion: 10,
  minutosFraccion: 30,
  minutosTolerancia: 10,
  tarifaMaximaDia: 180,
  boletoPerdido: 150,
  tarifaMoto: 15,
  tarifaCamioneta: 35,
  capacidadCajones: 40,
}
const cobrar = (minutos: number, otra: Partial<Tarifa> = {}, tipoVehiculo: TipoVehiculo = 'auto') => {
  // Months count from 0, so this is 14 December. Only the distance to the exit matters.
  const entrada = new Date(2026, 11, 14, 10)
  return calcularCobro({ entrada, tipoVehiculo }, new Date(+entrada + minutos * 60_000), {
    ...tarifa,
    ...otra,
  })
}

// 150 minutes are 90 past the first hour, so 3 fractions: 25 + 3 × 10 = 55. At 600 it would be 25
// + 18 × 10 = 205, which the limit cuts to 180.
it.each([
  [-30, 0, 'Dentro de tolerancia (10 min)', '00:00 h'],
  [10, 0, 'Dentro de tolerancia (10 min)', '00:10 h'],
  [11, 25, '1ra hora', '00:11 h'],
  [60, 25, '1ra hora', '01:00 h'],
  [61, 35, '1ra hora + 1 fracción', '01:01 h'],
  [90, 35, '1ra hora + 1 fracción', '01:30 h'],
  [150, 55, '1ra hora + 3 fracciones', '02:30 h'],
  [480, 165, '1ra hora + 14 fracciones', '08:00 h'],
  [600, 180, 'Tope máximo del día', '10:00 h'],
  [1440, 180, 'Tope máximo del día', '24:00 h'],
  [1441, 205, '1 día + 00:01 h', '24:01 h'],
  [1530, 215, '1 día + 01:30 h', '25:30 h'],
  [2880, 360, '2 días + 00:00 h', '48:00 h'],
])('%s minutes cost a car $%s', (minutos, importe, detalle, duracion) => {
  expect(cobrar(minutos)).toEqual({ importe, detalle, duracion })
})

// Without a limit a full day is 25 + 46 × 10 = 485, so two days make 970, and 1500 minutes make
// 485 + 25 = 510.
it.each([
  ['a motorbike has its own first hour', 70, {}, 'moto', 25],
  ['a van too', 30, {}, 'camioneta', 35],
  ['a day has no limit', 2880, { tarifaMaximaDia: 0 }, 'auto', 970],
  ['nor has what is left of it', 1500, { tarifaMaximaDia: 0 }, 'auto', 510],
  ['a fraction is at least a minute', 62, { minutosFraccion: 0 }, 'auto', 45],
] as const)('%s', (_, minutos, otra, tipo, importe) => {
  expect(cobrar(minutos, otra, tipo).importe).toBe(importe)
})

// Zero minutes would be free, so this also shows that a lost ticket is decided before the
// tolerance.
it('a lost ticket costs the same after any time', () => {
  const entrada = new Date()
  expect(calcularCobro({ entrada, tipoVehiculo: 'moto' }, entrada, tarifa, true)).toMatchObject({
    importe: 150,
    detalle: 'Boleto perdido',
  })
})
