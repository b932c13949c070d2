/*
 * Checks the lookups by operation name and how outbox rows are read. `entrada` lays the given
 * columns over the valid `fila`, so each case names only what differs.
 */
import { expect, test } from 'vitest'
import type { FilaSql } from '#platform/BaseSqlite'
import { conflictosDeEntrada, leerEntradaOutbox } from './EntradaOutbox'
import { nombreOperacion, tablaLocalDeOperacion } from './tiposOperacion'

const fila: FilaSql = {
  id: 1,
  entityType: 'sync_op',
  localId: 'a',
  op: 'x',
  payloadJson: '{}',
  estado: 'pendiente',
}
const entrada = (campos: FilaSql = {}) => leerEntradaOutbox({ ...fila, ...campos })

test('names and tables', () => {
  // 'toString' exists on every plain object, so it shows that an inherited name is treated as an
  // unknown operation.
  expect([nombreOperacion('venta.liquidar'), nombreOperacion('toString')]).toEqual([
    'Liquidación',
    'Operación pendiente',
  ])
  expect([tablaLocalDeOperacion('caja.corte'), tablaLocalDeOperacion('venta.crear')]).toEqual([
    'corte_local',
    undefined,
  ])
})

test('a row is read leniently, but not without its state', () => {
  expect(entrada({ createdAt: 'ayer', conflictosJson: '{' })).toMatchObject({
    intentos: 0,
    createdAt: undefined,
  })
  expect(() => entrada({ estado: null })).toThrow('estado')
  // Only the JSON array yields conflicts; an object, broken JSON and null each give an empty list.
  const conflictos = ['[{"campo":"a"}]', '{}', 'x', null].map(conflictosJson =>
    conflictosDeEntrada(entrada({ conflictosJson })),
  )
  expect(conflictos).toEqual([[{ campo: 'a' }], [], [], []])
})
