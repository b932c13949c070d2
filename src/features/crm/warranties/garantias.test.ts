/*
 * Tests the form, the rule for lateness and the permission together with the real list on a test
 * base. The setup makes the user an administrator; the last test takes that role away to see the
 * saving refused.
 */
import { beforeEach, expect, test } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { estaVencida, obtenerGarantias } from './ListaGarantias'
import { nuevoFormularioGarantia } from './nuevoFormularioGarantia'

let rol: RolActual
// Session and role are registered before the list is first asked for, and its loading is awaited
// so that no test starts halfway through it.
beforeEach(async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  rol = registrar('RolActual', new RolActual())
  rol.fijarRol('ADMINISTRADOR')
  await obtenerGarantias().carga
})

test('the form names the first thing that is missing, and keeps the record once nothing is', async () => {
  const f = nuevoFormularioGarantia()
  const faltas: (string | undefined)[] = []
  for (const datos of [{ envio: '2026-03-05' }, { proveedor: 'p' }, { equipo: 'Taladro' }] as const) {
    // Saving comes before filling in, so each round notes the field that was still missing and
    // then supplies it.
    await f.guardar()
    faltas.push(f.falla?.campo)
    for (const [campo, valor] of Object.entries(datos)) f.cambiar(campo as 'equipo', valor)
  }
  // Nobody set a state, so "ENVIADA" is what a new record starts with.
  expect([faltas, (await f.guardar())?.estado]).toEqual([['envio', 'proveedor', 'equipo'], 'ENVIADA'])
  expect(obtenerGarantias().todos).toMatchObject([{ equipo: 'Taladro', envio: '2026-03-05' }])
})

test.each([
  ['2026-03-04', 'EN_TALLER', true],
  ['2026-03-04T12:00:00.000Z', 'LISTA', true],
  ['2026-03-05', 'EN_TALLER', false],
  ['2026-03-04', 'ENTREGADA', false],
  ['2026-03-04', 'CANCELADA', false],
  ['', 'ENVIADA', false],
] as const)('expected on “%s” and %s, it is late: %s', (aproximada, estado, vencida) => {
  // The day to compare with is fixed, so the cases don't depend on the clock. The expected day
  // itself isn't late, and an hour in the text is cut off.
  expect(estaVencida(obtenerGarantias().nuevo({ aproximada, estado }), '2026-03-05')).toBe(vencida)
})

test('who may only look changes nothing', async () => {
  rol.fijarRol('COBRADOR')
  await expect(obtenerGarantias().guardar(obtenerGarantias().nuevo())).rejects.toThrow('No puedes')
})
