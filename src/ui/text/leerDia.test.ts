import { expect, it } from 'vitest'
import { fechaIso } from './formato'
import { leerDia } from './leerDia'

const hoy = new Date(2026, 11, 31, 20)

it.each([
  ['15/03/27', '2027-03-15'],
  ['5-3-2027', '2027-03-05'],
  ['150327', '2027-03-15'],
  ['15 MAR 27', '2027-03-15'],
  ['15mar2027', '2027-03-15'],
  ['15 de marzo de 2027', '2027-03-15'],
  ['2027-03-15', '2027-03-15'],
  // Without a year it is still to come; today hasn't passed.
  ['15/3', '2027-03-15'],
  ['31/12', '2026-12-31'],
  ['1 ene', '2027-01-01'],
  // Many boxes tell the month alone: they keep until its end.
  ['02/28', '2028-02-29'],
  ['0327', '2027-03-31'],
  ['dec 2027', '2027-12-31'],
  ['mar 27', '2027-03-31'],
  ...['', '12', '31/02/27', '13/13/27', 'pronto', '15/03/027', '1/2/3/4', '7501000111'].map(no => [no, '']),
])('%s', (texto, dia) => expect(fechaIso(leerDia(texto!, hoy))).toBe(dia))
