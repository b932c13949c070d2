/*
 * Exercises `ListaUsuarios` against a test database and a real session: who counts as oneself,
 * what passes from the owner without account to his account, who is hidden, and what goes to the
 * outbox. Each test gets a new session and list, and switches person by activating another local
 * user on the same list.
 */
import { beforeEach, expect, test } from 'vitest'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { abrirBaseDePrueba } from '#data/sync/pruebas'
import { buscar, registrar } from '#registry'
import { idDePersona, ListaUsuarios } from './ListaUsuarios'

let sesion: EstadoSesion
let usuarios: ListaUsuarios
beforeEach(async () => {
  await abrirBaseDePrueba()
  sesion = registrar('EstadoSesion', new EstadoSesion())
  // Built directly instead of through `obtenerListaUsuarios`, so no list is carried over from the
  // test before.
  usuarios = new ListaUsuarios()
  await usuarios.carga
})

const beto = { idCuenta: 'c-beto', usuario: 'beto@x.mx', nombre: 'Beto', activo: true }
const ana = { idCuenta: 'c-ana', usuario: 'ana@x.mx', nombre: 'Ana', activo: true, dueno: true }
const entrar = ({ idCuenta, usuario, nombre }: typeof beto) =>
  sesion.activarUsuarioLocal({ idUsuario: 5, idCuenta, usuario, nombreCompleto: nombre, rol: 'VENDEDOR' })

test('whoever has come in once can be given work by the others, first of all by himself', async () => {
  entrar(beto)
  expect(usuarios.colegas.map(({ nombre }) => nombre)).toEqual(['Beto'])
  await usuarios.anotarme()
  // Without `idCuenta` her UUID comes from the trimmed, lowercased user name, which is why
  // "lupita" matches below.
  sesion.activarUsuarioLocal({ idUsuario: -1, usuario: 'Lupita', rol: 'VENDEDOR' })
  await usuarios.anotarme()
  expect(usuarios.colegas.map(({ nombre }) => nombre)).toEqual(['Lupita', 'Beto'])
  // At another till she types her name in small letters.
  expect(usuarios.esMio(idDePersona({ usuario: 'lupita' }))).toBe(true)
})

test('what the owner had before his account is still his', async () => {
  sesion.activarUsuarioLocal()
  await usuarios.anotarme()
  await usuarios.compartir({ telefono: '5512345678', cedula: '998877' })
  // The UUID of the owner without account; once Ana is noted as owner with an account, `actual`
  // leads from it to hers.
  const deAntes = usuarios.yo
  expect(usuarios.porUuid(deAntes)?.dueno).toBe(true)
  await usuarios.anotarCuentas([ana, beto])
  expect([usuarios.nombreDe(deAntes), usuarios.colegas.map(({ nombre }) => nombre)]).toEqual([
    'Ana',
    ['Ana', 'Beto'],
  ])
  entrar(ana)
  expect(usuarios.esMio(deAntes)).toBe(true)
  // `anotar` copied both values when it first created Ana's record.
  expect(usuarios.porUuid(usuarios.yo)).toMatchObject({ telefono: '5512345678', cedula: '998877' })
  entrar(beto)
  expect(usuarios.esMio(deAntes)).toBe(false)
})

test('who has left is offered no more, but keeps his name', async () => {
  entrar(ana)
  // Having no account, she is passed over when `anotarCuentas` hides those absent from its list;
  // only Beto goes.
  await usuarios.anotar([{ usuario: 'lupita', nombre: 'lupita', activo: true }])
  await usuarios.anotarCuentas([ana, beto])
  await usuarios.anotarCuentas([ana])
  expect(usuarios.colegas.map(({ nombre }) => nombre)).toEqual(['Ana', 'lupita'])
  expect(usuarios.nombreDe(idDePersona(beto))).toBe('Beto')
})

test('who comes in at a new till keeps the telephone that only the others know yet', async () => {
  entrar(ana)
  await usuarios.anotarme()
  const [fila] = await buscar('BaseLocal').base!.consultar<{ payloadJson: string }>(
    'SELECT payloadJson FROM outbox',
  )
  // `cambio` drops an empty telephone from the first record of a person, so it can't overwrite one
  // known elsewhere.
  const [{ campos }] = JSON.parse(fila!.payloadJson).filas
  expect(campos).toMatchObject({ nombre: 'Ana', activo: true })
  expect(campos).not.toHaveProperty('telefono')
  // Whoever takes it away himself does so everywhere.
  await usuarios.compartir({ telefono: '5512345678' })
  // Her record exists by now, so the emptied telephone stays in the change and is sent.
  await usuarios.compartir({ telefono: '' })
  // Newest first, so `filas[0]` is the removal.
  const filas = await buscar('BaseLocal').base!.consultar<{ payloadJson: string }>(
    'SELECT payloadJson FROM outbox ORDER BY id DESC',
  )
  expect(JSON.parse(filas[0]!.payloadJson).filas[0].campos).toMatchObject({ telefono: '' })
})
