/*
 * Tests the personal data form against a test database: how shared data is merged, who inherits
 * what was saved without an account, and how a telephone is cleaned. Each test opens its database
 * and registers a new session before it reads the form.
 */
import { expect, it } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { formularioDatos } from './formulariosPerfil'

it('what somebody has told of himself on another device stands in his profile, and stays when he adds his address', async () => {
  await abrirBaseDePrueba()
  const sesion = registrar('EstadoSesion', new EstadoSesion())
  sesion.activarUsuarioLocal()
  const personas = obtenerListaUsuarios()
  // Shared directly and not through the form, so there is nothing yet under this device's own key.
  await personas.compartir({ telefono: '5512345678', cedula: '998877' })

  const formulario = await formularioDatos()
  expect(formulario.datos).toMatchObject({ telefono: '5512345678', cedula: '998877' })
  formulario.datos.direccion = 'Calle 5'
  await formulario.guardar()
  // Telephone and licence didn't change, so the form leaves them out of what it shares; they must
  // survive that.
  expect(personas.porUuid(personas.yo)).toMatchObject({ telefono: '5512345678', cedula: '998877' })
  expect((await formularioDatos()).datos.direccion).toBe('Calle 5')

  // His account is new, and he isn't.
  const conRol = (rol: string) => `.${btoa(JSON.stringify({ rol }))}.`
  // Only the middle part of the token is filled in, with the role.
  const direccionDe = async (rol: string, idUsuario: number) => {
    sesion.abrirSesionNube(conRol(rol), { idUsuario, usuario: `${rol}@x.mx`, rol })
    return (await formularioDatos()).datos.direccion
  }
  // The array runs from left to right, one session after the other. Cashier 8 finds nothing, while
  // owner 7 falls back to what was saved without an account.
  expect([await direccionDe('cajero', 8), await direccionDe('dueno', 7)]).toEqual(['', 'Calle 5'])
})

it('takes a telephone as it is copied out of a chat', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  const formulario = await formularioDatos()
  // Twelve digits with the country's 52, which has to go to leave the ten that the form accepts.
  formulario.datos.telefono = '+52 33 1234 5678'
  await formulario.guardar()
  expect((await formularioDatos()).datos.telefono).toBe('3312345678')
})
