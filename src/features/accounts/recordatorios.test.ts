import { expect, it } from 'vitest'
import { avisoAhorrosHoy, avisoDeudasHoy, tocaAhorrar } from './recordatorios'

const ahorro = (nombre: string, otros = {}) => ({ nombre, meta: 0, saldo: 0, montoRecordatorio: 0, ...otros })

it.each([
  [[], undefined],
  [[ahorro('Camioneta')], 'Hoy toca ahorrar: Camioneta | Guarda en «Camioneta».'],
  [
    [ahorro(' ', { montoRecordatorio: 200, meta: 1000, saldo: 999.999 })],
    'Hoy toca ahorrar: tu ahorro | Guarda $200.00 en «tu ahorro».',
  ],
  [
    [ahorro('Renta', { meta: 1000, saldo: 400 })],
    'Hoy toca ahorrar: Renta | Guarda en «Renta». Te faltan $600.00 para tu meta.',
  ],
  [['A', 'B', 'C'].map(nombre => ahorro(nombre)), 'Hoy toca ahorrar en 3 ahorros | A · B · C'],
  [['A', 'B', 'C', 'D'].map(nombre => ahorro(nombre)), 'Hoy toca ahorrar en 4 ahorros | A · B · C y 1 más'],
])('savings: %j', (ahorros, texto) => {
  const aviso = avisoAhorrosHoy(ahorros)
  expect(aviso && `${aviso.titulo} | ${aviso.cuerpo}`).toBe(texto)
})

it.each([
  [[['Luz', 0.004]], undefined],
  [[['Luz', 500]], 'Hoy vence: Luz | Luz por $500.00. Toca para ver tus deudas.'],
  [
    [
      ['Luz', 500],
      ['', 1500],
    ],
    'Hoy vencen 2 deudas · $2,000.00 | Deuda $1,500.00 · Luz $500.00',
  ],
] as const)('debts: %j', (deudas, texto) => {
  const aviso = avisoDeudasHoy(deudas.map(([nombre, debe]) => ({ nombre, debe })))
  expect(aviso && `${aviso.titulo} | ${aviso.cuerpo}`).toBe(texto)
})

// February 2026 begins on a Sunday and has 28 days.
it.each([
  ['SEMANAL', 1, [2, 9, 16, 23]],
  ['QUINCENAL', 1, [1, 16]],
  ['QUINCENAL', 15, [15, 28]],
  ['MENSUAL', 31, [28]],
  ['', 1, []],
] as const)('%s on %i reminds in February on %j', (frecuencia, diaRecordatorio, dias) => {
  const todos = Array.from({ length: 28 }, (_, i) => i + 1)
  const toca = (dia: number) => tocaAhorrar({ frecuencia, diaRecordatorio }, new Date(2026, 1, dia, 8))
  expect(todos.filter(toca)).toEqual(dias)
})
