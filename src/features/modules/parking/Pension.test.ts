/*
 * Checks that days left are counted by calendar day, and that a renewal adds 30 days to the old
 * end, or to today once expired.
 */
import { expect, it } from 'vitest'
import { diasParaVencer, finRenovado, type Pension } from './Pension'

/**
 * Evening, so that hours can't pass for days.
 */
const hoy = new Date(2026, 9, 20, 18)
const pension = (fechaVencimiento: Date) => ({ fechaVencimiento }) as Pension

it.each([
  [new Date(2026, 9, 19, 23, 59), -1, new Date(2026, 10, 19, 18)],
  [new Date(2026, 9, 20, 1), 0, new Date(2026, 10, 19, 1)],
  // The night of an hour more lies between.
  [new Date(2026, 9, 26), 6, new Date(2026, 10, 25)],
])('one that ends on %s has %s days left', (vence, dias, renovada) => {
  expect(diasParaVencer(pension(vence), hoy)).toBe(dias)
  expect(finRenovado(pension(vence), hoy)).toEqual(renovada)
})
