/*
 * Checks how typed text is understood: reading a VIN and explaining a bad one, telling apart the
 * kinds of search, and turning a search into the start of a new vehicle. All of it is plain
 * functions on strings, so no database or role is needed.
 */
import { expect, it } from 'vitest'
import { clasificarConsulta, vehiculoEscrito } from './clasificarConsulta'
import { decodificarVin } from './vin'

/**
 * Months count from zero: the first of June. A fixed day keeps the possible years from changing as
 * time goes by.
 */
const en2026 = new Date(2026, 5, 1)

// The tenth character gives the year and repeats every 30 years: S is 1995 or 2025, K is 1989 or
// 2019. The digit 1 would be 2001 or 2031, and seen from 2026 the latter is left out.
it.each([
  ['3n1eb31s xsk 300001', 'NISSAN', [2025, 1995]],
  ['1M8GDM9AXKP042788', '', [2019, 1989]],
  ['11111111111111111', '', [2001]],
])('reads %s', (escrito, marca, anios) => {
  const vin = escrito.toUpperCase().replaceAll(' ', '')
  expect(decodificarVin(escrito, en2026)).toEqual({ valido: true, vin, marca, anios })
})

// One fault each: length, a letter O for a zero, a letter outside the alphabet, a sign, and a
// wrong check digit in ninth place. With several O's the first is named.
it.each([
  ['3N1EB31SXSK30000', /16/],
  ['3N1EB31SXSK30OOO1', /carácter 14.*«O».*«0»/],
  ['3N1EB31SXÑK300001', /carácter 10.*«Ñ».*«N»/],
  ['3N1-B31S2SK300001', /carácter 4.*«-»/],
  ['3N1EB31S5SK300001', /carácter 9.*«X», no «5»/],
])('says what is wrong with %s', (escrito, falla) => {
  const { valido, falla: dicho } = decodificarVin(escrito, en2026)
  expect([valido, dicho]).toEqual([false, expect.stringMatching(falla)])
})

// Only the listed fields are compared. CGL125 has the shape of a plate, three letters and three
// digits, and becomes a part number because the function passed in knows it. X1 is too short for a
// code, and 1949 lies before the years that are recognised, so it stays in the model.
it.each([
  ['  ', 'vacia', {}],
  ['3N1EB31SXSK300001', 'vin', { vin: '3N1EB31SXSK300001' }],
  ['3n1 eb31sx sk300001', 'vin', { vin: '3N1EB31SXSK300001' }],
  ['3N1EB31SXSK30O001', 'vin', { vin: '3N1EB31SXSK30O001' }],
  // As it was heard on the phone.
  ['3N1EB31SXSK3OOOO1', 'vin', { vin: '3N1EB31SXSK3OOOO1' }],
  ['3n1 eb31sx sk30001', 'vin', { vin: '3N1EB31SXSK30001' }],
  // Seventeen letters and digits, too.
  ['balatas versas 2015', 'vehiculoYmm', { modelo: 'BALATAS VERSAS' }],
  ['abc-123-d', 'placa', { placa: 'ABC-123-D' }],
  ['123ABC', 'placa', { placa: '123ABC' }],
  ['GP1593', 'codigoParte', { codigoParte: 'GP1593' }],
  ['FT150', 'codigoParte', {}],
  // A code of the shop.
  ['CGL125', 'codigoParte', {}],
  ['12345', 'codigoParte', {}],
  ['X1', 'textoLibre', {}],
  ['Nissan Versa 2015', 'vehiculoYmm', { marca: 'NISSAN', modelo: 'VERSA', anio: 2015 }],
  ['vw jetta 2010', 'vehiculoYmm', { marca: 'VOLKSWAGEN', modelo: 'JETTA' }],
  ['mercedes benz sprinter 2015', 'vehiculoYmm', { marca: 'MERCEDES-BENZ', modelo: 'SPRINTER' }],
  ['nissan', 'textoLibre', { marca: 'NISSAN' }],
  ['versa 1949', 'textoLibre', { modelo: 'VERSA 1949' }],
])('takes "%s" for %s', (texto, tipo, datos) =>
  expect(clasificarConsulta(texto, codigo => codigo === 'CGL125')).toMatchObject({ tipo, ...datos }),
)

// "ft200" is classified as a part number, which leaves the model blank; the code is then used as
// the model.
it.each([
  ['honda odyssey 2015', { marca: 'HONDA', modelo: 'ODYSSEY', anioDesde: 2015, anioHasta: 2015 }],
  ['ft200', { marca: '', modelo: 'FT200' }],
  [' ', { marca: '', modelo: '' }],
])('begins a new vehicle with what was searched for: "%s"', (texto, esperado) =>
  expect(vehiculoEscrito(texto)).toEqual(esperado),
)
