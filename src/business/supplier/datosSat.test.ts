/*
 * Checks when a product's tax keys suffice for an invoice, and which keys are proposed where they
 * don't.
 */
import { expect, test } from 'vitest'
import { leerArticuloJson } from '../article/Articulo'
import { clavesPropuestas, tieneDatosSat } from './datosSat'

test.each([
  ['50202306', 'h87', true],
  ['5020230', 'H87', false],
  ['', 'H87', false],
  ['50202306', '-', false],
])('%s and %s are enough for an invoice: %s', (claveProdServ, claveUnidad, basta) =>
  expect(tieneDatosSat(leerArticuloJson({ claveProdServ, claveUnidad }))).toBe(basta),
)

const xml = { claveProdServ: '50202306', claveUnidad: 'XBX' }
// Expected keys stand in the order in which `clavesPropuestas` builds its result. A bad '123'
// stays when the invoice offers nothing better, while objeto '9' becomes '02'.
test.each([
  [{}, xml, ['50202306', 'XBX', '02']],
  [{}, {}, ['', 'H87', '02']],
  [{ claveProdServ: '10101500', claveUnidad: 'KGM', objetoImp: '01' }, xml, ['10101500', 'KGM', '01']],
  [{ claveProdServ: '123', objetoImp: '9' }, {}, ['123', 'H87', '02']],
])('%j with %j of the invoice begins with %j', (articulo, pista, claves) =>
  expect(Object.values(clavesPropuestas(leerArticuloJson(articulo), pista))).toEqual(claves),
)
