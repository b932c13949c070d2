/*
 * Checks, against a test database, what the vehicle form saves when number fields are emptied or
 * typed with a thousands comma.
 */
import { expect, test } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { RolActual } from '#nav/access/RolActual'
import { registrar } from '#registry'
import { obtenerListaUnidades } from '../ListaUnidades'
import { nuevoFormularioUnidad } from './FormularioUnidad'

test('a vehicle keeps its kilometres and its consumption where somebody only empties their fields', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion())
  // Saving through the form asks for a permission, so the role has to be there first.
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  const unidades = obtenerListaUnidades()
  await unidades.carga
  const van = await unidades.guardar(unidades.nuevo({ nombre: 'Van', odometroKm: 84_210, consumo: 11.5 }))
  const f = nuevoFormularioUnidad(van.idUuid, van)
  f.cambiar('odometroKm', '')
  f.cambiar('consumo', '')
  f.cambiar('color', 'Rojo')
  // The new colour proves that the save went through, and did not just leave the old record as it
  // was.
  expect(await f.guardar()).toMatchObject({ odometroKm: 84_210, consumo: 11.5, color: 'Rojo' })
  // The same form saves a second time, and the comma is read as a separator: 84390, not 84.
  f.cambiar('odometroKm', '84,390')
  expect(await f.guardar()).toMatchObject({ odometroKm: 84_390 })
})
