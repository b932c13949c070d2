/*
 * Checks the reading of session tokens, the state of who is in, and the start of the program on a
 * new device, one with a PIN, one that lost its key and one whose database fails. The starts run
 * against a test platform, and a restart is imitated by registering a new EstadoAcceso, which has
 * to read back what the former one stored.
 */
import fs from 'node:fs'
import { autorun } from 'mobx'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { BaseLocal } from '#data/database/BaseLocal'
import { tienePermiso } from '#nav/access/permisos'
import { RolActual } from '#nav/access/RolActual'
import { leerClaimsJwt } from '#platform/leerClaimsJwt'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma, plataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { EstadoAcceso } from './EstadoAcceso'
import { EstadoSesion } from './EstadoSesion'
import { expiracionJwt, jwtPorVencer, nombreDeGoogle, normalizarRol } from './jwt'
import { ServicioSesion } from './ServicioSesion'

const token = (carga: unknown) => `e30.${Buffer.from(JSON.stringify(carga)).toString('base64url')}.firma`
const AHORA = Date.UTC(2026, 0, 1)
/**
 * The exp claim counts seconds and AHORA milliseconds, hence the division. A negative number gives
 * a token that has already expired.
 */
const enSegundos = (s: number) => token({ exp: AHORA / 1000 + s })

describe('session token', () => {
  it('reads its claims, whatever it holds', () => {
    expect(leerClaimsJwt(token({ nombre: 'Muñoz ñ' }))).toEqual({ nombre: 'Muñoz ñ' })
    // The last one is valid JSON but a list, not an object, so it has no claims either.
    expect(['', 'x', 'a.###', token([1])].map(leerClaimsJwt)).toEqual([
      undefined,
      undefined,
      undefined,
      undefined,
    ])
  })

  it('is due when it expires within the margin, and without a date', () => {
    expect(expiracionJwt(enSegundos(0))).toEqual(new Date(AHORA))
    // With the default margin of 120 s, 200 s left is still 80 s early, while 100 s left is
    // already 20 s inside the margin.
    expect([200, 100, -1].map(s => jwtPorVencer(enSegundos(s), undefined, AHORA))).toEqual([
      false,
      true,
      true,
    ])
    expect(jwtPorVencer(enSegundos(100), 0, AHORA)).toBe(false)
    // Without an exp claim the token is due whatever the margin, even zero.
    expect(jwtPorVencer(token({}), 0, AHORA)).toBe(true)
  })

  it('tells how Google calls somebody', () => {
    // The full name wins and is trimmed; an empty one gives way to the given name, and with
    // neither the result is an empty string.
    const nombres = [{ name: ' Ana Ruiz ', given_name: 'Ana' }, { name: '', given_name: 'Ana' }, {}]
    expect(nombres.map(token).map(nombreDeGoogle)).toEqual(['Ana Ruiz', 'Ana', ''])
  })

  it('knows the server’s roles', () => {
    // Case doesn't matter, and a role that isn't known, even an empty one, gets the lesser rights.
    expect(['dueno', 'ENCARGADO', 'cajero', ''].map(normalizarRol)).toEqual([
      'ADMINISTRADOR',
      'ADMINISTRADOR',
      'VENDEDOR',
      'VENDEDOR',
    ])
  })
})

describe('EstadoSesion', () => {
  it('starts without anybody, lets the owner in, and names a seller in what they record', () => {
    const sesion = new EstadoSesion()
    expect(sesion.tieneSesion).toBe(false)
    // Nobody has taken the command in this file, so the state may be changed directly here; after
    // tomarMando this call throws.
    sesion.activarUsuarioLocal()
    expect(sesion.tieneSesion).toBe(true)
    expect(sesion.usuarioActual.rol).toBe('ADMINISTRADOR')
    // The owner without an account leaves no identity on records; only the seller below does.
    expect(sesion.identidadGuardada).toBeUndefined()
    sesion.activarUsuarioLocal({ idUsuario: 4, usuario: 'lupita', rol: 'VENDEDOR' })
    expect(sesion.identidadGuardada).toEqual({ id: 4, nombre: 'lupita' })
    sesion.cerrar()
    // After closing, nobody is in, yet the question of who is in counts as answered.
    expect([sesion.tieneSesion, sesion.resuelta]).toEqual([false, true])
  })
})

describe('starting the program', () => {
  // Each test gets its own platform and registry entries, so nothing stored by one start reaches
  // the next. The service isn't registered: each test creates it when its device is ready.
  beforeEach(async () => {
    instalarPlataforma(await plataformaDePrueba())
    registrar('BaseLocal', new BaseLocal())
    registrar('EstadoAcceso', new EstadoAcceso())
    registrar('EstadoSesion', new EstadoSesion())
    registrar('RolActual', new RolActual())
  })
  afterEach(async () => {
    // The database has to be closed first, since it is found through the registry that the next
    // line empties.
    await buscar('BaseLocal').cerrar()
    vaciarRegistro()
  })

  it('lets the owner of a new device in, with the database open', async () => {
    expect(await new ServicioSesion().arranqueSesion()).toBe('/')
    expect(buscar('BaseLocal').claveEmpresa).toBe('local')
    expect(buscar('EstadoSesion').sinCuenta).toBe(true)
    expect(tienePermiso('acc.reportes.utilidad')).toBe(true)
  })

  it('tells whoever looks that its owner has a PIN now', async () => {
    const servicio = new ServicioSesion()
    await servicio.arranqueSesion()
    const vistos: boolean[] = []
    // autorun runs once at once, which gives the first false; the true comes only if tienePin is
    // observable and changes with the PIN.
    const soltar = autorun(() => void vistos.push(servicio.tienePin))
    await servicio.cambiarPin('2468')
    soltar()
    expect(vistos).toEqual([false, true])
  })

  it('asks who it is on a device that has a PIN', async () => {
    await buscar('EstadoAcceso').fijar({ tieneClaveLocal: true })
    // A new instance knows only what was stored, as after a restart.
    registrar('EstadoAcceso', new EstadoAcceso())
    expect(await new ServicioSesion().arranqueSesion()).toBe('/auth-usuarios')
    // Until somebody gives a PIN, the database stays closed too.
    expect([buscar('EstadoSesion').tieneSesion, buscar('BaseLocal').base]).toEqual([false, undefined])
  })

  it('lets nobody in on a locked device that lost its key', async () => {
    await buscar('EstadoAcceso').fijar({ cuentaLigada: 'negocio-1' })
    const { carpeta } = plataforma() as PlataformaDePrueba
    const entrar = () => {
      registrar('EstadoAcceso', new EstadoAcceso())
      return new ServicioSesion().arranqueSesion()
    }
    // One of two copies is enough.
    fs.rmSync(`${carpeta}/secretos`, { recursive: true })
    // With the first copy gone, the start still finds the linked account through the second.
    await entrar()
    expect(buscar('EstadoAcceso').cuentaLigada).toBe('negocio-1')
    fs.rmSync(`${carpeta}/secretos-copia`, { recursive: true })
    expect(await entrar()).toBe('/auth-usuarios')
    // With both copies gone the state is sealed, and the start leads to the PIN screen instead of
    // treating the device as a new one.
    expect(buscar('EstadoAcceso').sellado).toBe(true)
    await buscar('EstadoAcceso').abrirSellado()
    await buscar('EstadoAcceso').fijar({ cuentaLigada: 'negocio-1' })
    // Once unsealed and linked again, the account survives another restart, but the device still
    // asks who it is.
    expect(await entrar()).toBe('/auth-usuarios')
    expect(buscar('EstadoAcceso').cuentaLigada).toBe('negocio-1')
  })

  it('signs nobody in when the database does not open', async () => {
    // The start must pass the failure on, and the owner must not be marked as in before the
    // database is open.
    vi.spyOn(plataforma().bases, 'abrir').mockRejectedValue(new Error('disco lleno'))
    await expect(new ServicioSesion().arranqueSesion()).rejects.toThrow('disco lleno')
    expect(buscar('EstadoSesion').tieneSesion).toBe(false)
  })
})
