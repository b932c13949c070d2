/*
 * Checks that ids, record numbers and folios come out alike on every station and after a restart.
 * Numbers live in module-wide maps per kind, with a list of those not saved yet; a test fills
 * them, confirms the list, empties the maps and loads the numbers back. UUIDs rest on another
 * shared state, the last millisecond and its counter, which stays from one test to the next.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import {
  asignarNumero,
  buscarLocalId,
  cargarNumeros,
  fechaDeUuid,
  folioDeUuid,
  generarIdLocal,
  idNumericoFila,
  idSincronizacion,
  nacimientoDe,
  nuevoUuid,
  numeroDeFila,
  numerosSinGuardar,
  uuidONulo,
  vaciarNumeros,
} from './ids'

beforeEach(vaciarNumeros)

test('a record keeps its number for life, also where two hash alike', () => {
  // Both texts hash to 3133: 97 * 31 + 126 and 98 * 31 + 95. The second sale therefore gets 3134,
  // while a customer starts afresh at 3133.
  expect(idNumericoFila('a~')).toBe(idNumericoFila('b_'))
  const [uno, dos] = [asignarNumero('venta', 'a~'), asignarNumero('venta', 'b_')]
  expect(dos).toBe(uno + 1)
  expect(asignarNumero('cliente', 'b_')).toBe(uno)
  expect([uno, dos].map(n => buscarLocalId('venta', n))).toEqual(['a~', 'b_'])

  const guardados = [...numerosSinGuardar().numeros]
  numerosSinGuardar().confirmar()
  expect(numerosSinGuardar().numeros).toEqual([])
  // Stands for a restart: without the loaded numbers, the reversed order below would swap the two.
  vaciarNumeros()
  cargarNumeros(guardados)
  // Asked for in another order after a restart.
  expect([asignarNumero('venta', 'b_'), asignarNumero('venta', 'a~')]).toEqual([dos, uno])
  expect(numerosSinGuardar().numeros).toEqual([])
})

test('numbers are positive and unique, whatever a row says', () => {
  const numeros = Array.from({ length: 50_000 }, () => asignarNumero('articulo', nuevoUuid()))
  expect(new Set(numeros).size).toBe(50_000)
  expect(Math.min(...numeros)).toBeGreaterThan(0)
  const nuevo = nuevoUuid()
  expect(numeroDeFila('articulo', nuevo, numeros[7]!)).not.toBe(numeros[7])
  expect(numeroDeFila('articulo', nuevoUuid(), -5)).toBeGreaterThan(0)
})

test('the last number is followed by the first', () => {
  // The highest number is taken, so the search wraps: 0x7fffffff % 0x7fffffff + 1 = 1, never 0,
  // which means no number.
  cargarNumeros([{ tipo: 'x', id: 'otro', numero: 0x7fffffff }])
  expect(numeroDeFila('x', 'a', 0x7fffffff)).toBe(1)
})

test('hashes and sync ids are the same on every station', () => {
  expect([idNumericoFila(''), idNumericoFila('a'), idNumericoFila(123)]).toEqual([
    0,
    97,
    idNumericoFila('123'),
  ])
  const uuid = nuevoUuid()
  expect(idSincronizacion(` ${uuid.toUpperCase()}`)).toBe(uuid)
  expect(idSincronizacion('srv-art-5')).toBe(idSincronizacion('srv-art-5'))
  expect(uuidONulo(idSincronizacion('srv-art-5'))?.[14]).toBe('5')
})

test('UUIDs sort by their age', () => {
  // Many of these share a millisecond, where only the growing counter keeps them in order.
  const uuids = Array.from({ length: 1000 }, nuevoUuid)
  expect([...uuids].sort()).toEqual(uuids)
})

test('local ids and folios', () => {
  expect(generarIdLocal('cam')).toMatch(/^cam-\d{16}-\d+$/)
  const hora = new Date(2026, 11, 30, 23, 59, 4, 21)
  const uuid = `${hora.getTime().toString(16).padStart(12, '0').replace(/.{8}/, '$&-')}-7abc-8abc-0123456789ab`
  expect(folioDeUuid(uuid)).toBe(`1230-${String(hora.getTime()).slice(-4)}`)
  expect(folioDeUuid('a190a1b2-c3d4-4e5f-8a9b-0c1d2e3f4a5b')).toMatch(/^\d+$/)
})

test('a UUID tells when its record was made, also after a clock that ran ahead was set right', () => {
  const hoy = Date.now()
  vi.useFakeTimers({ now: hoy + 365 * 86_400_000 })
  nuevoUuid()
  // A year back is more than the minute's tolerance, so the new time is adopted.
  vi.setSystemTime(hoy)
  const uuids = Array.from({ length: 100 }, nuevoUuid)
  vi.useRealTimers()
  expect(uuids.toSorted()).toEqual(uuids)
  expect(fechaDeUuid(uuids[0]!).getTime()).toBe(hoy)
  // Those of another program are numbers by chance.
  expect([uuids[0]!, 'f47ac10b-58cc-4372-a567-0e02b2c3d479'].map(nacimientoDe)).toEqual([
    new Date(hoy),
    undefined,
  ])
})
