import { expect, test } from 'vitest'
import type { FilaSql } from '#platform/BaseSqlite'
import { conflictosDeEntrada, leerEntradaOutbox, ordenarPorPrioridad, rangoEntidad } from './EntradaOutbox'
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

test('sales come before their payments, unknown operations last, ties by age', () => {
  const ops = ['caja.corte', 'otra', 'lote.sync', 'patio.entrega', 'venta.crear']
  const orden = ordenarPorPrioridad(ops.map((op, i) => entrada({ id: i, op })))
  expect(orden.map(e => e.op)).toEqual(['venta.crear', 'lote.sync', 'patio.entrega', 'caja.corte', 'otra'])
})

test('names, tables and ranks', () => {
  expect([nombreOperacion('venta.liquidar'), nombreOperacion('toString')]).toEqual([
    'Liquidación',
    'Operación pendiente',
  ])
  expect([tablaLocalDeOperacion('caja.corte'), tablaLocalDeOperacion('venta.crear')]).toEqual([
    'corte_local',
    undefined,
  ])
  const rangos = [
    ['imagen_articulo', ''],
    ['venta', 'confirmar'],
    ['venta', 'otra'],
    ['crm_tarea', ''],
  ]
  expect(
    rangos.map(([entityType, op]) => rangoEntidad(entrada({ entityType: entityType!, op: op! }))),
  ).toEqual([0, 4, 9, 6])
})

test('a row is read leniently, but not without its state', () => {
  expect(entrada({ createdAt: 'ayer', conflictosJson: '{' })).toMatchObject({
    intentos: 0,
    createdAt: undefined,
  })
  expect(() => entrada({ estado: null })).toThrow('estado')
  const conflictos = ['[{"campo":"a"}]', '{}', 'x', null].map(conflictosJson =>
    conflictosDeEntrada(entrada({ conflictosJson })),
  )
  expect(conflictos).toEqual([[{ campo: 'a' }], [], [], []])
})
