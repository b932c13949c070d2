import { expect, it } from 'vitest'
import { obtenerListaUsuarios } from '#business/person/ListaUsuarios'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { registrar } from '#registry'
import { formularioDatos } from './formulariosPerfil'

it('what somebody has told of himself on another device stands in his profile, and stays when he adds his address', async () => {
  await abrirBaseDePrueba()
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  const personas = obtenerListaUsuarios()
  await personas.compartir({ telefono: '5512345678', cedula: '998877' })

  const formulario = await formularioDatos()
  expect(formulario.datos).toMatchObject({ telefono: '5512345678', cedula: '998877' })
  formulario.datos.direccion = 'Calle 5'
  await formulario.guardar()
  expect(personas.porUuid(personas.yo)).toMatchObject({ telefono: '5512345678', cedula: '998877' })
  expect((await formularioDatos()).datos.direccion).toBe('Calle 5')
})
