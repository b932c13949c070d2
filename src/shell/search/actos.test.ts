/*
 * Checks that the actions hold exactly one theme switch, and that it names the look opposite to
 * the one in force.
 */
import '#app/lugares'
import { afterEach, expect, it, vi } from 'vitest'
import type { Ajustes } from '#data/settings/ajustes'
import { abrirCaja } from '#features/pos/pruebas'
import { buscar } from '#registry'
import { actos } from './actos'

afterEach(() => vi.unstubAllGlobals())

// The 'light' and 'dark' rows have a device that says the opposite, which shows that an explicit
// setting wins over it.
it.each<[Ajustes['modoTema'], boolean, string]>([
  ['light', true, 'Poner modo oscuro'],
  ['dark', false, 'Poner modo claro'],
  ['system', true, 'Poner modo claro'],
  ['system', false, 'Poner modo oscuro'],
])('offers the other look: %s on a device whose own is dark: %s', async (modoTema, matches, titulo) => {
  await abrirCaja()
  vi.stubGlobal('matchMedia', () => ({ matches }))
  await buscar('PreferenciasApp').cambiar({ modoTema })
  expect(actos().filter(acto => acto.titulo.startsWith('Poner modo'))).toMatchObject([{ titulo }])
})
