/*
 * Checks that the hand-over and expense forms refuse to save bad input and mark the field at
 * fault.
 */
import { expect, it } from 'vitest'
import { abrirCaja } from '#features/pos/pruebas'
import { registrar } from '#registry'
import { nuevaEntrega, nuevoGasto } from './dialogosCaja'
import { ServicioCaja } from './ServicioCaja'

it('hands no money over while an amount can’t be read', async () => {
  await abrirCaja()
  registrar('ServicioCaja', new ServicioCaja())
  const f = nuevaEntrega()
  f.cambiar('monto', '100')
  // With monto at 100, the first round can only fail at reserva.
  for (const [campo, texto] of [
    ['reserva', '10%'],
    ['monto', '-5'],
  ] as const) {
    f.cambiar(campo, texto)
    expect([await f.guardar(), f.falla?.campo]).toEqual([undefined, campo])
    f.cambiar(campo, '')
  }
})

it('asks for the amount of an expense before its category, as the fields stand', async () => {
  await abrirCaja()
  registrar('ServicioCaja', new ServicioCaja())
  const f = nuevoGasto()
  // The category stays empty in all rounds, so the first two show that monto is checked before it,
  // and only 20 gets as far as categoria.
  for (const [monto, campo] of [
    ['', 'monto'],
    ['10%', 'monto'],
    ['20', 'categoria'],
  ] as const) {
    f.cambiar('monto', monto)
    expect([await f.guardar(), f.falla?.campo]).toEqual([undefined, campo])
  }
})
