/*
 * Checks that a legal form is found only at the end of a name, and only with a company's RFC.
 */
import { expect, it } from 'vitest'
import { llevaRegimenSocietario } from './regimenSocietario'

it.each([
  ['MI TIENDA, S.A. DE C.V.', true],
  ['Mi Tienda SA de CV', true],
  ['ACEROS DEL NORTE S. DE R.L. DE C.V.', true],
  ['INNOVA SAPI DE CV', true],
  ['DESPACHO LOPEZ Y ASOCIADOS SC', true],
  ['CASA', false],
  ['FERRETERIA LA SACA', false],
  ['TORNILLOS DE CV', false],
])('%s: %s', (nombre, lleva) => {
  // This RFC has 12 characters; the one below has 13.
  expect(llevaRegimenSocietario(nombre, 'FNO010203AB1')).toBe(lleva)
  // People have surnames.
  expect(llevaRegimenSocietario(nombre, 'MUHI850101AB1')).toBe(false)
})
