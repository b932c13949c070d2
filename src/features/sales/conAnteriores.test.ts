/*
 * Makes the database fail while older sales are read and expects a notice instead of a thrown
 * error.
 */
import { expect, it, vi } from 'vitest'
import { baseLocalAbierta } from '#data/database/BaseLocal'
import { abrirCaja, ultimoAviso } from '#features/pos/pruebas'
import { avisos } from '#ui/dialogs/avisos'
import { conAnteriores } from './conAnteriores'

it('tells that older sales are missing where they can’t be read', async () => {
  await abrirCaja()
  avisos.vaciar()
  // Only after the opening, which needs to read the database itself.
  vi.spyOn(baseLocalAbierta()!, 'consultar').mockRejectedValue(new Error('disk I/O error'))
  await conAnteriores(ventas => ventas.traer(['v']))
  expect(ultimoAviso()).toContain('Faltan ventas de antes')
})
