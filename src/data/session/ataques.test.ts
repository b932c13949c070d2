import fs from 'node:fs'
import path from 'node:path'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { BaseLocal } from '#data/database/BaseLocal'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { tienePermiso } from '#nav/access/permisos'
import { RolActual } from '#nav/access/RolActual'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { AlmacenTokens } from './AlmacenTokens'
import { guardarClaveCuentaLocal, hayClaveCuentaLocal, verificarClaveCuenta } from './claveCuenta'
import { EstadoAcceso } from './EstadoAcceso'
import { EstadoBloqueo } from './EstadoBloqueo'
import { EstadoSesion } from './EstadoSesion'
import { bloqueoPin, registrarFalloPin } from './intentosPin'
import { ServicioSesion } from './ServicioSesion'
import {
  activarUsuarioLocal,
  agregarVendedorLocal,
  leerUsuariosLocales,
  verificarUsuarioLocal,
} from './UsuariosLocales'

const si = async () => true
let servidor: ServidorNube
let plataforma: PlataformaDePrueba
let negocio: string

/** The program starts on this folder, as after a restart. */
async function arrancar(carpeta?: string) {
  plataforma = await plataformaDePrueba(carpeta, servidor.url)
  instalarPlataforma(plataforma)
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('BaseLocal', new BaseLocal())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  const sesion = registrar('ServicioSesion', new ServicioSesion())
  sesion.preguntas = { pasarTrabajo: si, guardarTrabajoAparte: si, otroNegocio: si, pinDelEquipo: si }
  return sesion.arranqueSesion()
}

async function apagar() {
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
  await plataforma.cerrar()
}

async function entrar(correo: string, id = negocio) {
  const sesion = buscar('ServicioSesion')
  const eleccion = await sesion.identificar({ correo, contrasena: 'secreta1234' })
  return sesion.entrarANegocio(eleccion, id)
}

const nadieDentro = () => {
  expect([buscar('EstadoSesion').tieneSesion, buscar('BaseLocal').base]).toEqual([false, undefined])
  expect(tienePermiso('pag.ventas.crear')).toBe(false)
}

beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
  negocio = crearCuenta(servidor.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta1234',
    negocio: 'Abarrotes Ana',
  }).negocio
  await arrancar()
})
afterEach(async () => {
  vi.restoreAllMocks()
  await apagar()
  await servidor.cerrar()
})

describe('a till with a PIN stays shut', () => {
  beforeEach(async () => {
    await entrar('ana@x.mx')
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
  })

  it.each<[string, (carpeta: string) => void]>([
    ['after a restart', () => {}],
    [
      'when its secrets are deleted',
      carpeta => fs.rmSync(path.join(carpeta, 'secretos'), { recursive: true }),
    ],
    ['when the settings are deleted', carpeta => borrar(carpeta, /preferencias/)],
    [
      'when both are deleted',
      carpeta => {
        fs.rmSync(path.join(carpeta, 'secretos'), { recursive: true })
        borrar(carpeta, /preferencias/)
      },
    ],
  ])('%s', async (_, atacar) => {
    const { carpeta } = plataforma
    await apagar()
    atacar(carpeta)
    expect(await arrancar(carpeta)).toBe('/auth-usuarios')
    nadieDentro()
  })

  it('against whoever tries PINs, whatever he does to the clock', async () => {
    const ahora = Date.now()
    expect([await verificarClaveCuenta('1111'), await verificarClaveCuenta('2468')]).toEqual([false, true])
    const fallos = []
    for (let i = 0; i < 5; i++) fallos.push(await registrarFalloPin('administrador', ahora))
    expect(fallos).toEqual([0, 0, 0, 0, 30_000])
    const dia = 86_400_000
    for (const reloj of [ahora, ahora + dia, ahora - 400 * dia])
      expect(await bloqueoPin('administrador', reloj)).toBeGreaterThan(25_000)
    expect(await bloqueoPin('administrador', ahora - 400 * dia)).toBeLessThanOrEqual(30_000)
  })
})

const borrar = (carpeta: string, cual: RegExp) => {
  for (const archivo of fs.readdirSync(carpeta, { recursive: true, encoding: 'utf8' }))
    if (cual.test(archivo)) fs.rmSync(path.join(carpeta, archivo), { recursive: true, force: true })
}

it('a shop without an account stays shut when everything but its data is deleted', async () => {
  await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
  const { carpeta } = plataforma
  await apagar()
  for (const archivo of fs.readdirSync(carpeta, { recursive: true, encoding: 'utf8' }))
    if (
      fs.statSync(path.join(carpeta, archivo), { throwIfNoEntry: false })?.isFile() &&
      !/orvan/.test(archivo)
    )
      fs.rmSync(path.join(carpeta, archivo))
  expect(await arrancar(carpeta)).toBe('/auth-usuarios')
  nadieDentro()
})

describe('what lies behind a PIN that nobody has typed', () => {
  const trabajo = async () =>
    (await buscar('BaseLocal').base!.consultar('SELECT localId FROM cliente_cache')).length
  const alta = { negocio: 'Del intruso', correo: 'intruso@x.mx', contrasena: 'secreta1234', documentos: [] }
  beforeEach(async () => {
    await buscar('BaseLocal').base!.ejecutar(
      "INSERT INTO cliente_cache (localId, json, updatedAt) VALUES ('ana', '{}', '')",
    )
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
  })

  it.each<[string, () => void]>([
    ['from the lock screen', () => buscar('ServicioSesion').bloquear()],
    [
      'by a seller who works there',
      () => buscar('EstadoSesion').activarUsuarioLocal({ idUsuario: -1, usuario: 'eva', rol: 'VENDEDOR' }),
    ],
  ])('joins no new account %s', async (_, llegar) => {
    llegar()
    const sesion = buscar('ServicioSesion')
    const pinDelEquipo = vi.fn(async () => false)
    sesion.preguntas = { ...sesion.preguntas!, pinDelEquipo }
    expect(await sesion.registrarNegocio(alta)).toBe(false)
    expect([await trabajo(), buscar('EstadoAcceso').cuentaLigada]).toEqual([1, ''])
    pinDelEquipo.mockResolvedValue(true)
    expect(await sesion.registrarNegocio({ ...alta, correo: 'ana2@x.mx' })).toBe(true)
    expect([await trabajo(), buscar('EstadoAcceso').cuentaLigada]).toEqual([1, expect.any(String)])
  })

  it('isn’t deleted for another business', async () => {
    await entrar('ana@x.mx')
    buscar('ServicioSesion').bloquear()
    const { preguntas } = buscar('ServicioSesion')
    buscar('ServicioSesion').preguntas = { ...preguntas!, pinDelEquipo: async () => false }
    const otra = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
    const { negocio: suyo } = crearCuenta(servidor.nube, otra)
    expect(await entrar('beto@x.mx', suyo)).toBe(false)
    expect(buscar('EstadoAcceso').cuentaLigada).toBe(negocio)
    expect(await buscar('BaseLocal').tieneArchivo(negocio)).toBe(true)
  })

  it('stays shut for who goes on without an account, once another owner’s sign-in has dropped the PIN', async () => {
    await entrar('ana@x.mx')
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
    const datos = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
    await entrar('beto@x.mx', crearCuenta(servidor.nube, datos).negocio)
    expect(await hayClaveCuentaLocal()).toBe(false)
    await buscar('ServicioSesion').cerrarSesion()
    expect(await buscar('ServicioSesion').seguirSinCuenta()).toBe(false)
    nadieDentro()
  })
})

it('an employee’s PIN opens no more than he may, also without internet', async () => {
  const { cuenta } = crearCuenta(servidor.nube, {
    correo: 'cris@x.mx',
    contrasena: 'secreta1234',
    negocio: 'Otra',
  })
  agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
  await entrar('cris@x.mx')
  await buscar('ServicioSesion').fijarPermisos(['pag.ventas.crear'])
  await guardarClaveCuentaLocal('1357', buscar('EstadoSesion').usuarioActual.rol)
  const { carpeta } = plataforma
  await apagar()
  servidor.fallar({ respuesta: 'cortada' })
  await arrancar(carpeta)
  await buscar('ServicioSesion').entrarConClaveCuenta()
  const puede = () =>
    ['pag.ventas.crear', 'pag.ventas.historial', 'acc.usuarios.admin'].map(c => tienePermiso(c))
  expect(puede()).toEqual([true, false, false])
  // Even when the account's session is over and only the work of this device opens.
  await buscar('ServicioSesion').cerrarSesion()
  await buscar('ServicioSesion').entrarConClaveCuenta()
  expect(tienePermiso('acc.usuarios.admin')).toBe(false)
})

it('a PIN opens the session of its own account only, and a seller no other business', async () => {
  const otra = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
  const { cuenta, negocio: suyo } = crearCuenta(servidor.nube, otra)
  agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
  await entrar('beto@x.mx')
  await guardarClaveCuentaLocal('1357', 'VENDEDOR')
  await entrar('beto@x.mx')
  expect(await verificarClaveCuenta('1357')).toBe(true)
  await entrar('ana@x.mx')
  expect([await verificarClaveCuenta('1357'), await hayClaveCuentaLocal()]).toEqual([false, false])
  expect(buscar('EstadoAcceso').tieneClaveLocal).toBe(false)

  await agregarVendedorLocal('lupita', '1234')
  await entrar('beto@x.mx')
  expect(await verificarUsuarioLocal('lupita', '1234')).toBeDefined()
  await entrar('beto@x.mx', suyo)
  expect(await verificarUsuarioLocal('lupita', '1234')).toBeUndefined()
})

it('an employee who signs in at the owner’s till leaves her PIN, and gets nothing by it', async () => {
  const datos = { correo: 'cris@x.mx', contrasena: 'secreta1234', negocio: 'Otra' }
  agregarPersona(servidor.nube, negocio, crearCuenta(servidor.nube, datos).cuenta, 'cajero')
  await entrar('Ana@x.mx ')
  const { idUsuario } = buscar('EstadoSesion').usuarioActual
  await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
  await entrar('cris@x.mx')
  expect([await verificarClaveCuenta('2468'), tienePermiso('acc.usuarios.admin')]).toEqual([true, false])
  buscar('ServicioSesion').bloquear()
  await buscar('ServicioSesion').entrarConClaveCuenta()
  expect(buscar('EstadoSesion').usuarioActual).toMatchObject({ idUsuario, rol: 'ADMINISTRADOR' })
  expect(buscar('BaseLocal').claveEmpresa).toBe(negocio)
})

describe('whom the cloud signs out', () => {
  const cajero = async () => {
    const datos = { correo: 'cris@x.mx', contrasena: 'secreta1234', negocio: 'Otra' }
    const { cuenta } = crearCuenta(servidor.nube, datos)
    agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
    await entrar('cris@x.mx')
    await guardarClaveCuentaLocal('1357', 'VENDEDOR')
    return cuenta
  }
  const fuera = () => vi.waitFor(() => expect(buscar('EstadoSesion').tieneSesion).toBe(false))

  it('is out for good when he was dropped, whatever PIN he has', async () => {
    const cuenta = await cajero()
    const { carpeta } = plataforma
    servidor.nube.almacen.hacer(
      'DELETE FROM personal WHERE id_cuenta = ? AND id_negocio = ?',
      cuenta,
      negocio,
    )
    await buscar('ServicioSesion').manejarSesionPerdida()
    await fuera()
    expect(await verificarClaveCuenta('1357')).toBe(false)
    await apagar()
    expect(await arrancar(carpeta)).toBe('/auth-usuarios')
    nadieDentro()
  })

  it.each<[string, string, boolean]>([
    ['goes on working when the session has merely run out', 'sesion_expirada', true],
    ['must type the PIN again when it was closed from elsewhere', 'sesion_invalida', false],
  ])('and came in by the PIN %s', async (_, error, sigue) => {
    await entrar('ana@x.mx')
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    await sesion.entrarConClaveCuenta()
    await sesion.renovarSesion({ forzar: true })
    servidor.fallar({ ruta: 'POST /v1/sesion/renovar', estado: 401, cuerpo: { error } })
    await sesion.manejarSesionPerdida()
    const { tieneSesion, token } = buscar('EstadoSesion')
    expect([tieneSesion, token]).toEqual([sigue, undefined])
    servidor.sinFallas()
  })

  it('types his PIN once, also when his session was closed while the till was off', async () => {
    await entrar('ana@x.mx')
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    servidor.nube.almacen.hacer('DELETE FROM sesiones')
    await sesion.entrarConClaveCuenta()
    await vi.waitFor(() => expect(buscar('EstadoSesion').token).toBeUndefined())
    expect(buscar('EstadoSesion')).toMatchObject({ tieneSesion: true, usuarioActual: { email: 'ana@x.mx' } })
  })

  it('stays in when several notice at once that his session is over', async () => {
    await entrar('ana@x.mx')
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    servidor.nube.almacen.hacer('DELETE FROM sesiones')
    const bloquear = vi.spyOn(sesion, 'bloquear')
    await sesion.entrarConClaveCuenta()
    await Promise.all([sesion.manejarSesionPerdida(), sesion.manejarSesionPerdida()])
    expect(buscar('EstadoSesion')).toMatchObject({ tieneSesion: true, token: undefined })
    expect(bloquear).not.toHaveBeenCalled()
  })

  it('finds the till locked when he locked it while his session ended', async () => {
    await entrar('ana@x.mx')
    await guardarClaveCuentaLocal('2468', 'ADMINISTRADOR')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    servidor.nube.almacen.hacer('DELETE FROM sesiones')
    const borrar = vi
      .spyOn(AlmacenTokens.prototype, 'borrar')
      .mockImplementation(async () => sesion.bloquear())
    await sesion.entrarConClaveCuenta()
    await sesion.manejarSesionPerdida()
    expect(borrar).toHaveBeenCalledOnce()
    expect(buscar('EstadoSesion').tieneSesion).toBe(false)
  })

  it.each([
    ['the owner', 'ana@x.mx', 'ADMINISTRADOR'],
    ['a cashier, with the rights he had', 'cris@x.mx', 'VENDEDOR'],
  ])('goes on under his own name when he is %s', async (_, correo, rol) => {
    if (rol === 'VENDEDOR') {
      await cajero()
      await buscar('ServicioSesion').fijarPermisos(['pag.articulos.listar'])
    } else {
      await entrar(correo)
      await guardarClaveCuentaLocal('2468', rol)
    }
    const { idUsuario } = buscar('EstadoSesion').usuarioActual
    servidor.fallar({ ruta: 'POST /v1/sesion/renovar', estado: 401, cuerpo: { error: 'sesion_expirada' } })
    await buscar('ServicioSesion').manejarSesionPerdida()
    await fuera()
    await buscar('ServicioSesion').entrarConClaveCuenta()
    expect(buscar('EstadoSesion').usuarioActual).toMatchObject({ idUsuario, email: correo, rol })
    expect(['pag.articulos.listar', 'pag.ventas.crear'].map(clave => tienePermiso(clave))).toEqual([
      true,
      rol === 'ADMINISTRADOR',
    ])
  })
})

it('another business’s id, a used choice and a made-up token open nothing', async () => {
  const ajeno = crearCuenta(servidor.nube, {
    correo: 'beto@x.mx',
    contrasena: 'secreta1234',
    negocio: 'Ajeno',
  })
  await expect(entrar('ana@x.mx', ajeno.negocio)).rejects.toThrow('no pertenece')
  const sesion = buscar('ServicioSesion')
  const eleccion = await sesion.identificar({ correo: 'ana@x.mx', contrasena: 'secreta1234' })
  await sesion.entrarANegocio(eleccion, negocio)
  await expect(sesion.entrarANegocio(eleccion, negocio)).rejects.toThrow()
  await expect(sesion.entrarANegocio({ ...eleccion, tokenEleccion: 'inventado' }, negocio)).rejects.toThrow()
  await expect(sesion.identificar({ correo: 'ana@x.mx', idToken: 'e30.e30.x' })).rejects.toThrow('Google')
})

it('a seller comes in with his own PIN only, and not once he may no longer', async () => {
  const { id } = await agregarVendedorLocal(' Lupita ', '1234')
  const casos = [
    ['lupita', '1234'],
    ['LUPITA', '1234'],
    ['lupita', '4321'],
    ['nadie', '1234'],
  ] as const
  const dentro = await Promise.all(casos.map(([quien, pin]) => verificarUsuarioLocal(quien, pin)))
  expect(dentro.map(Boolean)).toEqual([true, true, false, false])
  await activarUsuarioLocal(id, false)
  expect(await verificarUsuarioLocal('lupita', '1234')).toBeUndefined()
})

it('sellers that can’t be opened are told as locked, and nobody is written over them', async () => {
  const lupita = await agregarVendedorLocal('lupita', '1234')
  const leer = vi.spyOn(plataforma.secretos, 'leer').mockRejectedValue(new Error('BAD_DECRYPT'))
  await expect(agregarVendedorLocal('beto', '1234')).rejects.toThrow('Este equipo está bloqueado')
  await expect(activarUsuarioLocal(lupita.id, false)).rejects.toThrow('Este equipo está bloqueado')
  await expect(verificarUsuarioLocal('lupita', '1234')).rejects.toThrow('Este equipo está bloqueado')
  leer.mockRestore()
  expect(await leerUsuariosLocales()).toEqual([lupita])
})
