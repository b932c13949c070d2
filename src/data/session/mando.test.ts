/*
 * Runs a whole session with the real classes: the service takes the command, the owner sets a PIN,
 * a seller is added and comes in with his own. Then lines that try to raise the seller's role from
 * outside must throw, and the owner's PIN must still bring the owner in.
 */
import { expect, it } from 'vitest'
import { ADMINISTRADOR } from '#data/access/reglasVendedor'
import { BaseLocal } from '#data/database/BaseLocal'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { tienePermiso } from '#nav/access/permisos'
import { RolActual } from '#nav/access/RolActual'
import { plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, quitar, registrar } from '#registry'
import { EstadoAcceso } from './EstadoAcceso'
import { EstadoSesion } from './EstadoSesion'
import { tomarMando } from './mando'
import { ServicioSesion } from './ServicioSesion'
import { agregarVendedorLocal } from './UsuariosLocales'

it('a line in the console makes no owner of a seller; his PIN does', async () => {
  const plataforma = await plataformaDePrueba()
  instalarPlataforma(plataforma)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('BaseLocal', new BaseLocal())
  registrar('EstadoAcceso', new EstadoAcceso())
  // These three are registered as fixed: further down, registering another RolActual or
  // EstadoSesion under the same name has to throw.
  const estado = registrar('EstadoSesion', new EstadoSesion(), { fijo: true })
  const rol = registrar('RolActual', new RolActual(), { fijo: true })
  const sesion = registrar('ServicioSesion', new ServicioSesion(), { fijo: true })
  // Taken before the start, so that everything after it runs with the command closed. It can be
  // taken once per loaded module, which is why both later attempts in the list fail.
  sesion.tomarMando()
  await sesion.arranqueSesion()
  await sesion.cambiarPin('2468')
  await agregarVendedorLocal('lupita', '1234')
  sesion.bloquear()
  expect(await sesion.entrarConPin('lupita', '1234')).toMatchObject({ bien: true })

  // The seller's own user with nothing but the role changed, so a refusal can't come from some
  // other odd field.
  const dueno = { ...estado.usuarioActual, rol: 'ADMINISTRADOR' }
  const lineas: (() => unknown)[] = [
    () => rol.fijarRol('ADMINISTRADOR'),
    () => rol.fijarPermisos('VENDEDOR', ['acc.usuarios.admin']),
    () => Object.assign(rol, { perfil: { permisos: new Set(['acc.usuarios.admin']) } }),
    () => Object.assign(rol.perfil, { rol: 'ADMINISTRADOR', administraUsuarios: true }),
    () => estado.activarUsuarioLocal(),
    () => estado.abrirSesionNube('otro', dueno),
    () => Object.assign(estado, { usuarioActual: dueno }),
    () => Object.assign(estado.usuarioActual, dueno),
    () => registrar('RolActual', new RolActual()).fijarRol('ADMINISTRADOR'),
    () => registrar('EstadoSesion', new EstadoSesion(), { ruta: '/' }),
    () => sesion.tomarMando(),
    () => tomarMando()(() => rol.fijarRol('ADMINISTRADOR')),
  ]
  // The source of each function is the message, so a failure names the line that got through.
  for (const linea of lineas) expect(linea, String(linea)).toThrow()
  // Removing is not expected to throw; what counts is that the seller's role and permissions still
  // hold afterwards.
  quitar('RolActual')
  expect(buscar('EstadoSesion').usuarioActual).toMatchObject({ usuario: 'lupita', rol: 'VENDEDOR' })
  expect([tienePermiso('pag.ventas.crear'), tienePermiso('acc.usuarios.admin')]).toEqual([true, false])

  // The same service may still change who is in: the owner's PIN, set before the seller was added,
  // gives the full role back.
  await sesion.entrarConPin(ADMINISTRADOR, '2468')
  expect([buscar('EstadoSesion').usuarioActual.rol, tienePermiso('acc.usuarios.admin')]).toEqual([
    'ADMINISTRADOR',
    true,
  ])
  await buscar('BaseLocal').cerrar()
  await plataforma.cerrar()
})
