/*
 * Checks how the two kinds of number in a shop's rules are read, given as numbers or as text,
 * within their range and just beyond it.
 */
import { expect, it } from 'vitest'
import { leerReglas } from './reglasRefaccionaria'

it('days are whole, a percentage needn’t be, and what can’t be meant counts as never settled', () => {
  const reglas = (anticipo: unknown, dias: unknown) => {
    const { anticipoEncargo, diasCasco } = leerReglas({
      anticipo_min_encargo_pct: anticipo,
      dias_devolucion_casco: dias,
    })
    return [anticipoEncargo, diasCasco]
  }
  expect(reglas(33.5, 45.9)).toEqual([33.5, 45])
  expect(reglas('12.5', '180')).toEqual([12.5, 180])
  // One past the upper ends, 100 and 180.
  expect(reglas(101, 181)).toEqual([50, 30])
})
