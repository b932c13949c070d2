/*
 * Exercises the pinned shortcuts end to end, with real session, role and module services over a
 * test platform. Each case pins through one AtajosFijados, then changes the user, the role or the
 * business and looks at what shows. The same instance has to follow such a change by itself, while
 * a second one built later reads the preferences again and so proves what was stored. The last
 * case feeds limpiarAtajos directly, as every list passes through it on its way in and out.
 */
import '#app/lugares'
import { beforeEach, expect, it } from 'vitest'
import type { BaseLocal } from '#data/database/BaseLocal'
import { EstadoSesion } from '#data/session/EstadoSesion'
import { catalogoModulos } from '#nav/access/modulos'
import { RolActual } from '#nav/access/RolActual'
import { ServicioModulos } from '#nav/access/ServicioModulos'
import { buscarPagina } from '#nav/routes/lugares'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { AtajosFijados } from './AtajosFijados'
import { catalogoAtajos, limpiarAtajos } from './catalogoAtajos'

const COMUNES = 'app.shell.atajos_barra.local'
const claves = (atajos: readonly { clave: string }[]) => atajos.map(({ clave }) => clave)

beforeEach(async () => {
  // Must come first: a BaseLocal left by an earlier case would move the keys to another business.
  vaciarRegistro()
  instalarPlataforma(await plataformaDePrueba())
  registrar('EstadoSesion', new EstadoSesion()).activarUsuarioLocal()
  registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR')
  // With all modules switched on, only the role decides what is offered.
  const todos = Object.fromEntries(catalogoModulos.map(({ clave }) => [clave, true]))
  await registrar('ServicioModulos', new ServicioModulos()).guardar(todos)
  for (const { ruta } of catalogoAtajos) buscarPagina(ruta)!.pagina ??= async () => ({ default: () => null })
})

it('starts with what was pinned for everybody, and keeps each user’s own from there on', async () => {
  await plataforma().preferencias.guardar(COMUNES, '["reportes"]')
  const fijados = new AtajosFijados()
  expect(fijados.fijar('clientes')).toBe(true)
  expect(claves(fijados.visibles)).toEqual(['reportes', 'clientes'])
  // Taking away the last one stores an empty list under the user's own key. That still counts as
  // found, so the shared list doesn't come back.
  for (const clave of ['reportes', 'clientes']) fijados.quitar(clave)
  expect(claves(new AtajosFijados().visibles)).toEqual([])

  // Another user means other keys, so the same instance loads again. Nothing is stored for user 4,
  // and the shared list, which the first user's changes never touched, shows.
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: 4, usuario: 'ana', rol: 'VENDEDOR' })
  expect(claves(fijados.visibles)).toEqual(['reportes'])
})

it('keeps what the owner had pinned when his shop gets an account', () => {
  const fijados = new AtajosFijados()
  fijados.fijar('clientes')
  registrar('BaseLocal', { claveEmpresa: 'tienda' } as BaseLocal)
  buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: 7, usuario: 'ana', rol: 'ADMINISTRADOR' })
  // Nothing is stored yet for user 7 in the new business, so an administrator gets the list of
  // user 0 from before the account.
  expect(claves(fijados.visibles)).toEqual(['clientes'])
  fijados.quitar('clientes')
  expect(claves(new AtajosFijados().visibles)).toEqual([])
})

it('has room for five; one out of sight, which nobody could take away, gives way to a new one', () => {
  const fijados = new AtajosFijados()
  const cinco = ['clientes', 'deudas', 'reportes', 'etiquetas', 'configuracion']
  // Handing over the bare method works because the class binds its actions; the index that map
  // adds is ignored.
  expect(cinco.map(fijados.fijar)).toEqual(cinco.map(() => true))
  expect([fijados.lleno, fijados.fijar('almacen')]).toEqual([true, false])
  buscar('RolActual').fijarRol('VENDEDOR')
  // Room is counted by what shows: five are stored, but the seller sees two.
  expect([claves(fijados.visibles), fijados.lleno]).toEqual([['etiquetas', 'configuracion'], false])
  // Of the hidden clientes, deudas and reportes the last one, reportes, gives way.
  expect(fijados.fijar('agenda_crm')).toBe(true)
  // Places count among the visible ones: etiquetas takes the stored place 3 of configuracion, and
  // the two hidden ones in front stay put.
  fijados.mover(0, 1)
  buscar('RolActual').fijarRol('ADMINISTRADOR')
  expect(claves(fijados.visibles)).toEqual(['clientes', 'deudas', 'configuracion', 'etiquetas', 'agenda_crm'])
  fijados.mover(4, 0)
  expect(claves(new AtajosFijados().visibles)[0]).toBe('agenda_crm')
})

it('reads a list that somebody has written by hand', () => {
  const escrita = [
    'clientes',
    'clientes',
    ' reportes ',
    'nada',
    7,
    'deudas',
    'cobranza',
    'almacen',
    'etiquetas',
  ]
  // Unknown keys, repeats and the number go before the cut at five, so they use up no room;
  // etiquetas would be the sixth.
  expect(limpiarAtajos(escrita)).toEqual(['clientes', 'reportes', 'deudas', 'cobranza', 'almacen'])
  expect(limpiarAtajos({ 0: 'clientes' })).toEqual([])
})
