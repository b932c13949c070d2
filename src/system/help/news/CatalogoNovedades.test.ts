/*
 * Checks with two roles that news tied to a tour appears only where that tour is offered, while
 * `hub_ayuda`, which names no tour, reaches both.
 */
import { expect, it } from 'vitest'
import { lugares } from '#features/pos/lugares'
import { abrirCaja } from '#features/pos/pruebas'
import { fijarLugares } from '#nav/routes/lugares'
import { novedadesEntre } from './CatalogoNovedades'

it.each([
  ['ADMINISTRADOR', true],
  ['INSTALADOR', false],
] as const)('tells %s of the tour of the first sale: %s', async (rol, si) => {
  fijarLugares(lugares)
  await abrirCaja({ rol })
  const ids = novedadesEntre(0, 2).flatMap(({ novedades }) => novedades.map(({ id }) => id))
  expect(ids).toContain('hub_ayuda')
  expect(ids.includes('primera_venta_tour')).toBe(si)
})
