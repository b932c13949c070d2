/*
 * Checks that changing a person's interval keeps the stretches already cleared, and that an
 * interval in seconds maps to the nearest choice in minutes.
 */
import { expect, test } from 'vitest'
import type { Permiso } from '#business/consent/pedirPermiso'
import { abrirCaja } from '#features/pos/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { ajustesMonitoreo, minutosDe } from './AjustesMonitoreo'

test('what was cleared stays so, also where somebody says how often to follow right after the start', async () => {
  await abrirCaja()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const permiso = { constancia: 'Autorizó Ana' } as Permiso<'acc.flota.limpiar_gps'>
  await ajustesMonitoreo().limpiar('beto', { dia: '2026-01-02', desde: 1, hasta: 2 }, permiso)

  // The class isn't exported, so it is taken from the instance; a second list has to load what the
  // first one saved.
  const Lista = ajustesMonitoreo().constructor as new () => ReturnType<typeof ajustesMonitoreo>
  const reciente = registrar('ListaAjustesMonitoreo', new Lista())
  await reciente.fijarIntervalo('beto', 60)
  expect(reciente.ajusteDe('beto')).toMatchObject({ intervalo: 60, limpiados: [{ desde: 1, hasta: 2 }] })
})

// On a tie the shorter wins: 180 s is 3 min, 2 away from both 1 and 5, and gives 1.
test.each([
  [5, 0],
  [60, 1],
  [90, 1],
  [180, 1],
  [420, 8],
  [540, 8],
  [780, 15],
  [900, 15],
])('of an interval of %i s the office reads that it is the one of %i min', (segundos, minutos) =>
  expect(minutosDe(segundos)).toBe(minutos),
)
