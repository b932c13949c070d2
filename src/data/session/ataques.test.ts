import { randomUUID } from 'node:crypto'
import fs from 'node:fs'
import path from 'node:path'
import { autorun } from 'mobx'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { esClave, sellarClave } from '#cloud/claves'
import { anotar } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { acceso } from '#data/access/acceso'
import { IntentosPin } from '#data/access/IntentosPin'
import { ADMINISTRADOR } from '#data/access/reglasVendedor'
import { ClienteApi } from '#data/cloud/ClienteApi'
import { fijarUrlNegocio, urlBaseNube } from '#data/cloud/urls'
import { BaseLocal } from '#data/database/BaseLocal'
import { PreferenciasApp } from '#data/settings/PreferenciasApp'
import { conAnfitrion } from '#host/pruebas'
import { tienePermiso } from '#nav/access/permisos'
import { RolActual } from '#nav/access/RolActual'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import { instalarPlataforma } from '#platform/Plataforma'
import { buscar, registrar, vaciarRegistro } from '#registry'
import { APP } from './ClienteLogin'
import { leerCuentas } from './CuentasDelEquipo'
import { hayClaveCuentaLocal } from './claveCuenta'
import { EstadoAcceso } from './EstadoAcceso'
import { EstadoBloqueo } from './EstadoBloqueo'
import { EstadoSesion } from './EstadoSesion'
import { probarPin } from './probarPin'
import { ServicioSesion } from './ServicioSesion'
import {
  activarUsuarioLocal,
  agregarVendedorLocal,
  guardarPinUsuarioLocal,
  leerUsuariosLocales,
} from './UsuariosLocales'

const si = async () => true
let servidor: ServidorNube
let plataforma: PlataformaDePrueba
let anfitrion: Awaited<ReturnType<typeof conAnfitrion>>
let negocio: string

/** The program starts on this folder, as after a restart. */
async function arrancar(carpeta?: string) {
  plataforma = await plataformaDePrueba(carpeta, servidor.url)
  // The code under test speaks to the page side of the host, while the tests keep `plataforma`
  // itself, to reach its folder, its secrets and its network calls from behind.
  anfitrion = await conAnfitrion(plataforma)
  instalarPlataforma(anfitrion.pagina)
  // The registry starts empty after `apagar`, so these objects are built anew on each start. What
  // a person still has after a restart has come from the folder or from the cloud.
  registrar('PreferenciasApp', new PreferenciasApp())
  registrar('BaseLocal', new BaseLocal())
  registrar('EstadoAcceso', new EstadoAcceso())
  registrar('EstadoBloqueo', new EstadoBloqueo())
  registrar('EstadoSesion', new EstadoSesion())
  registrar('RolActual', new RolActual())
  const sesion = registrar('ServicioSesion', new ServicioSesion())
  // Every question is answered with yes. A test about a refusal spreads these answers and replaces
  // one, so that the result hangs on that answer alone.
  sesion.preguntas = { pasarTrabajo: si, guardarTrabajoAparte: si, otroNegocio: si, pinDelEquipo: si }
  // The result is the route on which the program opens. The tests for a shut till compare it with
  // '/auth-usuarios'.
  return sesion.arranqueSesion()
}

async function apagar() {
  // The base is found through the registry, so it has to be closed before the registry is emptied.
  // The host goes before the platform that it was built on.
  await buscar('BaseLocal').cerrar()
  vaciarRegistro()
  await anfitrion.cerrar()
  await plataforma.cerrar()
}

/**
 * Signing in takes two steps: the password yields a choice, and the choice is traded for a session
 * in one business. The default `id` is read at each call, so it is the business of the running
 * test. The accounts made here share one password, which is why the address alone is enough.
 */
async function entrar(correo: string, id = negocio) {
  const sesion = buscar('ServicioSesion')
  const eleccion = await sesion.identificar({ correo, contrasena: 'secreta1234' })
  return sesion.entrarANegocio(eleccion, id)
}

const ponerPin = (pin: string) => buscar('ServicioSesion').cambiarPin(pin)
/**
 * Asks whether a PIN would open, without letting anybody in. A wrong one counts all the same:
 * after five of them for one seller, her right PIN is refused as well.
 */
const abre = async (quien: string, pin: string) => (await probarPin(quien, pin)).bien
/** The till was locked, and somebody types a name and a PIN. */
async function volver(quien: string, pin: string) {
  // Locking first matters: otherwise whoever was in before would still be there, and a look at the
  // session afterwards could not tell who came in by this PIN.
  buscar('ServicioSesion').bloquear()
  return (await buscar('ServicioSesion').entrarConPin(quien, pin)).bien
}

/** Cris works for Ana with an account of his own. */
async function contratar(correo = 'cris@x.mx') {
  const { cuenta } = crearCuenta(servidor.nube, { correo, contrasena: 'secreta1234', negocio: 'Otra' })
  // A new account is listed as staff of the business made along with it. Deleting those rows
  // leaves Ana's business, where he is a cashier, as the one he works for.
  servidor.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
  agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
  return cuenta
}

/** What the owner ticked for whoever is in reaches this device. */
async function conceder(propios: readonly string[]) {
  // The person must be signed in already, because the row in the cloud is keyed by the account
  // that is in at this moment.
  const { idCuenta } = buscar('EstadoSesion').usuarioActual
  const campos = { clave: `permisos_empleado.${idCuenta}`, id_empleado: idCuenta, permisos: propios }
  anotar(servidor.nube.almacen, negocio, { tabla: 'configuracion', id: randomUUID(), campos })
  // This list lives in the registry only and `arrancar` doesn't put it back. After a restart the
  // rights must therefore come from what the device has kept.
  registrar('ListaPermisosEmpleado', { propios } as never)
  await buscar('ServicioSesion').renovarPermisos()
}

/**
 * Being shut means three things together: no session, no open database and no right. The last is
 * checked apart because a right left over from before would still open pages.
 */
const nadieDentro = () => {
  expect([buscar('EstadoSesion').tieneSesion, buscar('BaseLocal').base]).toEqual([false, undefined])
  expect(tienePermiso('pag.ventas.crear')).toBe(false)
}

beforeEach(async () => {
  servidor = new ServidorNube()
  // The server has to listen before the program starts, since `arrancar` hands its address to the
  // platform.
  await servidor.escuchar()
  negocio = crearCuenta(servidor.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta1234',
    negocio: 'Abarrotes Ana',
  }).negocio
  await arrancar()
})
afterEach(async () => {
  // Mocks go first, so that closing runs the real methods. The server goes last, after the program
  // that talks to it.
  vi.restoreAllMocks()
  await apagar()
  await servidor.cerrar()
})

describe('a till with a PIN stays shut', () => {
  beforeEach(async () => {
    await entrar('ana@x.mx')
    await ponerPin('2468')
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
    // The folder is taken before the start, which puts another platform into the variable. The
    // deletion happens between stop and start, when the program can't write its files again.
    const { carpeta } = plataforma
    await apagar()
    atacar(carpeta)
    expect(await arrancar(carpeta)).toBe('/auth-usuarios')
    nadieDentro()
  })

  it('against whoever tries many PINs at once', async () => {
    const puerta = acceso()
    await puerta.fijarPinJornada('x', '2468')
    // The right PIN stands sixth, behind five wrong ones. The fifth failure starts the wait, so
    // even 2468 must be refused at both doors. If the tries were compared side by side and counted
    // afterwards, it would get through.
    const pines = ['1111', '1112', '1113', '1114', '1115', '2468', '1116']
    const pruebas = [
      ...pines.map(pin => puerta.probarPin(negocio, ADMINISTRADOR, pin)),
      ...pines.map(pin => puerta.probarPinJornada('x', pin)),
    ]
    expect((await Promise.all(pruebas)).map(prueba => prueba?.bien)).toEqual(pruebas.map(() => false))
  })

  it('against whoever types the right PIN of a business of her own between wrong ones', async () => {
    const eva = crearCuenta(servidor.nube, {
      correo: 'eva@x.mx',
      contrasena: 'secreta1234',
      negocio: 'De Eva',
    })
    const puerta = acceso()
    await puerta.cerrar()
    // All of it can be asked for from the page's console.
    const cuerpo = { app: APP, correo: 'eva@x.mx', contrasena: 'secreta1234' }
    // These are the steps of a normal sign-in, made directly on the access door: identify, trade
    // the choice for a session, install it, set a PIN. Eva thus has a PIN of her own on the same
    // device.
    const { token_eleccion } = await puerta.identificar('/v1/sesion', cuerpo)
    await puerta.pedirSesion('/v1/sesion/negocio', { token_eleccion, id_tenant: eva.negocio }, '')
    await puerta.instalar(false)
    await puerta.cambiarPin('1357', '')
    // Each round opens Eva's business with the right PIN and then misses Ana's. If a success
    // cleared the failures of both, five misses would never add up. They do: 2468 is refused
    // afterwards for Ana's business, while 1357 still opens Eva's.
    for (const pin of ['1111', '1112', '1113', '1114', '1115']) {
      expect(await puerta.probarPin(eva.negocio, ADMINISTRADOR, '1357')).toMatchObject({ bien: true })
      await puerta.probarPin(negocio, ADMINISTRADOR, pin)
    }
    expect(await puerta.probarPin(negocio, ADMINISTRADOR, '2468')).toMatchObject({ bien: false })
    expect(await puerta.probarPin(eva.negocio, ADMINISTRADOR, '1357')).toMatchObject({ bien: true })
  })

  it('against whoever tries PINs, whatever he does to the clock', async () => {
    const ahora = Date.now()
    expect([await abre(ADMINISTRADOR, '1111'), await abre(ADMINISTRADOR, '2468')]).toEqual([false, true])
    const intentos = new IntentosPin(plataforma)
    const fallos = []
    // The first four failures cost nothing and the fifth brings a wait of 30 seconds, given in
    // milliseconds.
    for (let i = 0; i < 5; i++) fallos.push(await intentos.anotarFallo('administrador', ahora))
    expect(fallos).toEqual([0, 0, 0, 0, 30_000])
    const dia = 86_400_000
    // The same wait is read with the clock right, a day ahead and 400 days behind. Moving it
    // forward must not end the wait, and the lower bound of 25 seconds leaves 5 for the test
    // itself to run.
    for (const reloj of [ahora, ahora + dia, ahora - 400 * dia])
      expect(await intentos.espera('administrador', reloj)).toBeGreaterThan(25_000)
    // Nor may turning the clock back lengthen it: a wait measured against a stored time of day
    // would last 400 days here.
    expect(await intentos.espera('administrador', ahora - 400 * dia)).toBeLessThanOrEqual(30_000)
  })
})

/**
 * The listing is complete before the first deletion, so a file may already be gone together with
 * its folder. `force` lets that pass. The pattern is tried on the path relative to the folder, not
 * on the bare name.
 */
const borrar = (carpeta: string, cual: RegExp) => {
  for (const archivo of fs.readdirSync(carpeta, { recursive: true, encoding: 'utf8' }))
    if (cual.test(archivo)) fs.rmSync(path.join(carpeta, archivo), { recursive: true, force: true })
}

it('a shop without an account stays shut when everything but its data is deleted', async () => {
  // Nobody has signed in, so this PIN guards the work of a device without an account.
  await ponerPin('2468')
  const { carpeta } = plataforma
  await apagar()
  // Files whose path contains "orvan" stay, and so do the folders. A restart that finds nothing
  // but the data must still take it for locked, and not for a new installation that opens freely.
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
  // Counts the customers in the base that is open now. The one row is stored before any account
  // exists, so 1 means that this very work is still there, whichever account it belongs to by
  // then.
  const trabajo = async () =>
    (await buscar('BaseLocal').base!.consultar('SELECT localId FROM cliente_cache')).length
  const alta = { negocio: 'Del intruso', correo: 'intruso@x.mx', contrasena: 'secreta1234', documentos: [] }
  beforeEach(async () => {
    await buscar('BaseLocal').base!.ejecutar(
      "INSERT INTO cliente_cache (localId, json, updatedAt) VALUES ('ana', '{}', '')",
    )
    await ponerPin('2468')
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
    // Only the question for the device's PIN is answered with no. Refused, the registration
    // returns false, the customer stays and no account is linked. Answered with yes, it goes
    // through, and the same customer is in the base of the new account.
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
    await ponerPin('1357')
    buscar('ServicioSesion').bloquear()
    const { preguntas } = buscar('ServicioSesion')
    buscar('ServicioSesion').preguntas = { ...preguntas!, pinDelEquipo: async () => false }
    const otra = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
    const { negocio: suyo } = crearCuenta(servidor.nube, otra)
    // The password of the other account is right, yet the answer is false: making room would cost
    // Ana's data, and that takes her PIN. Her business stays linked and its file stays on the
    // device.
    expect(await entrar('beto@x.mx', suyo)).toBe(false)
    expect(buscar('EstadoAcceso').cuentaLigada).toBe(negocio)
    expect(await buscar('BaseLocal').tieneArchivo(negocio)).toBe(true)
  })

  it('makes room for another business by its owner’s PIN, also after what it owed its cloud was sent', async () => {
    await entrar('ana@x.mx')
    await ponerPin('1357')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    sesion.preguntas = {
      ...sesion.preguntas!,
      // Here the question is answered by really checking the PIN, not by a fixed yes.
      pinDelEquipo: () => abre(ADMINISTRADOR, '1357'),
      otroNegocio: async () => {
        // The upload runs while the till is locked. It may use Ana's session to send her work, but
        // no token may show in the session state afterwards, or the till would count as opened by
        // her.
        await sesion.subirLoPendiente()
        expect(buscar('EstadoSesion').token).toBeUndefined()
        return true
      },
    }
    const otra = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
    const { negocio: suyo } = crearCuenta(servidor.nube, otra)
    expect(await entrar('beto@x.mx', suyo)).toBe(true)
    expect(buscar('EstadoAcceso').cuentaLigada).toBe(suyo)
  })

  it('opens with its own PIN only, once another owner has signed in and left', async () => {
    await entrar('ana@x.mx')
    await ponerPin('1357')
    const datos = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
    await entrar('beto@x.mx', crearCuenta(servidor.nube, datos).negocio)
    // Three owners have passed by now: the shop without an account with 2468, Ana with 1357, and
    // Beto, who set no PIN. That he has none must not leave the first shop's work open once he is
    // gone.
    expect(await hayClaveCuentaLocal()).toBe(false)
    await buscar('ServicioSesion').cerrarSesion()
    expect(await buscar('ServicioSesion').seguirSinCuenta()).toBe(false)
    nadieDentro()
    // Ana's PIN doesn't open the work that was there before her, while 2468 does, and the customer
    // stored at the start is found again.
    expect([await volver(ADMINISTRADOR, '1357'), await volver(ADMINISTRADOR, '2468')]).toEqual([false, true])
    expect(await trabajo()).toBe(1)
  })
})

it('an employee’s PIN opens no more than he may, also without internet', async () => {
  await contratar()
  await entrar('cris@x.mx')
  await conceder(['pag.ventas.crear'])
  await ponerPin('1357')
  const { carpeta } = plataforma
  await apagar()
  // The cloud is cut off before the start, so the PIN and the rights can come only from the
  // device.
  servidor.fallar({ respuesta: 'cortada' })
  await arrancar(carpeta)
  // The PIN is right but belongs to the cashier, so it doesn't open the owner's place. His own
  // name is found in spite of the capital letter and the space at the end.
  expect([await volver(ADMINISTRADOR, '1357'), await volver('Cris@x.mx ', '1357')]).toEqual([false, true])
  const puede = () =>
    ['pag.ventas.crear', 'pag.ventas.historial', 'acc.usuarios.admin'].map(c => tienePermiso(c))
  expect(puede()).toEqual([true, false, false])
  // Even when the account's session is over and only the work of this device opens.
  await buscar('ServicioSesion').cerrarSesion()
  await volver('cris@x.mx', '1357')
  expect(puede()).toEqual([true, false, false])
})

it('a PIN opens the session of its own account only, and a seller no other business', async () => {
  const otra = { correo: 'beto@x.mx', contrasena: 'secreta1234', negocio: 'La de Beto' }
  const { cuenta, negocio: suyo } = crearCuenta(servidor.nube, otra)
  agregarPersona(servidor.nube, negocio, cuenta, 'cajero')
  await entrar('beto@x.mx')
  await ponerPin('1357')
  await entrar('ana@x.mx')
  // Beto's PIN is on this device, but neither the administrator's name nor Ana's address may be
  // opened with it. Ana has set none, and his doesn't fill the gap.
  expect([await abre(ADMINISTRADOR, '1357'), await abre('ana@x.mx', '1357')]).toEqual([false, false])
  expect(await abre('beto@x.mx', '1357')).toBe(true)

  await agregarVendedorLocal('lupita', '1234')
  await entrar('beto@x.mx')
  // Lupita was added while Ana was in. She still opens with Beto in, because both work for the
  // same business and a seller belongs to that, not to the account.
  expect(await abre('lupita', '1234')).toBe(true)
  // Only the owner lets another business take the place of his own.
  await expect(entrar('beto@x.mx', suyo)).rejects.toThrow('Solo quien administra')
  // The attempt just refused succeeds after this line, because now the owner is the one who is in
  // when the other business is chosen.
  await entrar('ana@x.mx')
  await entrar('beto@x.mx', suyo)
  expect(await abre('lupita', '1234')).toBe(false)
  // Beto is the same person as before, but his PIN was set in Ana's business and doesn't follow
  // him into his own.
  expect([await abre('beto@x.mx', '1357'), buscar('EstadoAcceso').tieneClaveLocal]).toEqual([false, false])
})

it('at one till owner and cashier take turns, each with his PIN, his rights and his session', async () => {
  await contratar()
  await entrar('ana@x.mx')
  await ponerPin('2468')
  await entrar('cris@x.mx')
  await ponerPin('1357')
  const quien = () => {
    const { usuarioActual, token, cuentaPropia } = buscar('EstadoSesion')
    // The middle value is true only if there is a token and it belongs to the person who is in. A
    // cashier working on the owner's session would show false here.
    return [usuarioActual.email, Boolean(token) && cuentaPropia, tienePermiso('acc.usuarios.admin')]
  }
  // Both PINs exist on this till, but swapped. Each is compared with that of the person named, not
  // with all that the till knows.
  expect([await volver(ADMINISTRADOR, '1357'), await volver('cris@x.mx', '2468')]).toEqual([false, false])
  expect(await volver(ADMINISTRADOR, '2468')).toBe(true)
  expect(quien()).toEqual(['ana@x.mx', true, true])
  expect(await volver('cris@x.mx', '1357')).toBe(true)
  expect(quien()).toEqual(['cris@x.mx', true, false])
})

it('what a seller does goes on reaching the cloud, and gives him nothing of the account that takes it there', async () => {
  await entrar('ana@x.mx')
  await ponerPin('2468')
  await agregarVendedorLocal('lupita', '1234')
  expect(await volver('lupita', '1234')).toBe(true)
  // There is a token, so her sales can be sent, but `cuentaPropia` is false: the session is the
  // owner's and only carries the work. Her name and role stay her own, and the rights follow them.
  expect(buscar('EstadoSesion')).toMatchObject({
    token: expect.any(String),
    cuentaPropia: false,
    usuarioActual: { usuario: 'lupita', rol: 'VENDEDOR' },
  })
  expect(tienePermiso('acc.usuarios.admin')).toBe(false)
  // The owner's session is closed from far away: she goes on selling, without the cloud.
  servidor.nube.almacen.hacer('DELETE FROM sesiones')
  await buscar('ServicioSesion').manejarSesionPerdida()
  expect(buscar('EstadoSesion')).toMatchObject({
    tieneSesion: true,
    token: undefined,
    usuarioActual: { usuario: 'lupita' },
  })
})

it('from the console nobody becomes the owner without his PIN', async () => {
  await entrar('ana@x.mx')
  await ponerPin('2468')
  await agregarVendedorLocal('lupita', '1234')
  await volver('lupita', '1234')
  const sesion = buscar('ServicioSesion')
  const intentos: (() => Promise<unknown>)[] = [
    () => sesion.entrarConPin(ADMINISTRADOR, ''),
    () => sesion.entrarConPin('ana@x.mx', '1234'),
    () => sesion.seguirSinCuenta(),
    () => sesion.cambiarPin('1111'),
    () => sesion.cambiarPin('1111', '2468'),
  ]
  for (const intento of intentos) {
    // A refusal may be an exception or a plain false, and either will do. What counts is who is in
    // afterwards and what she may do.
    await intento().catch(() => {})
    expect(buscar('EstadoSesion').usuarioActual).toMatchObject({ usuario: 'lupita', rol: 'VENDEDOR' })
    expect(tienePermiso('acc.usuarios.admin')).toBe(false)
  }
  expect([await abre(ADMINISTRADOR, '1111'), await abre(ADMINISTRADOR, '2468')]).toEqual([false, true])
})

describe('a PIN belongs to the account', () => {
  // Writes the PIN straight into the cloud's accounts, as if it had been chosen elsewhere. The
  // till isn't told and finds out when it next asks.
  const pinEnNube = (correo: string, pin: string) =>
    servidor.nube.almacen.hacer('UPDATE cuentas SET pin = ? WHERE correo = ?', sellarClave(pin), correo)

  it('so the one that the owner gave a cashier opens her till, and the former doesn’t', async () => {
    await contratar()
    await entrar('cris@x.mx')
    await ponerPin('1357')
    pinEnNube('cris@x.mx', '9999')
    // The former PIN still opens, because the till goes by what it has kept and hears from the
    // cloud a moment later. Then it shuts with the reason 'cambioPin', which the next line waits
    // for.
    expect(await volver('cris@x.mx', '1357')).toBe(true)
    await vi.waitFor(() => expect(buscar('EstadoSesion').motivoCierre).toBe('cambioPin'))
    expect(await volver('cris@x.mx', '9999')).toBe(true)
    servidor.fallar({ respuesta: 'cortada' })
    // Without internet the answer comes from the device alone. That 9999 opens and 1357 doesn't
    // shows that the new PIN has replaced the old one there.
    expect([await volver('cris@x.mx', '1357'), await volver('cris@x.mx', '9999')]).toEqual([false, true])
  })

  it('which a web page in place of its answer doesn’t vouch for', async () => {
    await entrar('ana@x.mx')
    await ponerPin('2468')
    // The status says success, but the body isn't the cloud's. Taking the 200 for a yes would let
    // 1111 in.
    servidor.fallar({ veces: 9, estado: 200, cuerpo: '<html>Volvemos pronto</html>' })
    expect([await volver(ADMINISTRADOR, '1111'), await volver(ADMINISTRADOR, '2468')]).toEqual([false, true])
    // Nor does one make a right PIN wrong.
    servidor.sinFallas()
    // The opposite case: a 403 from some page on the way must not count as the cloud's no, or the
    // right PIN would be refused.
    servidor.fallar({ veces: 9, estado: 403, cuerpo: '<html>Acepta las condiciones del hotel</html>' })
    expect([await acceso().revisarPin('2468'), await abre(ADMINISTRADOR, '2468')]).toEqual([true, true])
  })

  it('which hears of one chosen without internet as soon as it can', async () => {
    await entrar('ana@x.mx')
    servidor.fallar({ respuesta: 'cortada' })
    await ponerPin('2468')
    servidor.sinFallas()
    await volver(ADMINISTRADOR, '2468')
    // The upload goes on behind the entry, so it has to be waited for. An empty list of accounts
    // would pass this condition too, which is why the cloud's own row is checked afterwards.
    await vi.waitUntil(async () => !(await leerCuentas())[0]?.pinPorSubir)
    const [{ pin }] = servidor.nube.almacen.todas<{ pin: string }>('SELECT pin FROM cuentas') as [
      { pin: string },
    ]
    expect(esClave('2468', pin)).toBe(true)
  })

  it('and stays what it is where one was chosen while nobody could ask for it', async () => {
    const enNube = () => {
      const consulta = 'SELECT pin FROM cuentas WHERE correo = ?'
      return servidor.nube.almacen.todas<{ pin: string }>(consulta, 'ana@x.mx')[0]!.pin
    }
    pinEnNube('ana@x.mx', '9999')
    await entrar('ana@x.mx')
    // The cloud already has 9999 when 2468 is chosen for this device alone. 2468 opens once, then
    // the cloud's answer shuts the till, and 9999 is the PIN from there on. The choice made here
    // must not overwrite the one in the cloud.
    await buscar('ServicioSesion').cambiarPin('2468', '', { soloAqui: true })
    expect(await volver(ADMINISTRADOR, '2468')).toBe(true)
    await vi.waitFor(() => expect(buscar('EstadoSesion').motivoCierre).toBe('cambioPin'))
    expect([esClave('9999', enNube()), await volver(ADMINISTRADOR, '9999')]).toEqual([true, true])
  })

  it('also the owner’s, who chose it before he had one', async () => {
    await ponerPin('2468')
    const alta = { negocio: 'La de Eva', correo: 'eva@x.mx', contrasena: 'secreta1234', documentos: [] }
    await buscar('ServicioSesion').registrarNegocio(alta)
    agregarPersona(servidor.nube, buscar('EstadoAcceso').cuentaLigada, await contratar(), 'cajero')
    await entrar('cris@x.mx', buscar('EstadoAcceso').cuentaLigada)
    // The PIN was set before there was an account and went to Eva when she registered. With the
    // cashier signed in last, 2468 must still lead to her and not to him.
    expect([await abre('cris@x.mx', '2468'), await volver(ADMINISTRADOR, '2468')]).toEqual([false, true])
    expect(buscar('EstadoSesion').usuarioActual.email).toBe('eva@x.mx')
  })
})

describe('whom the cloud signs out', () => {
  const cajero = async () => {
    const cuenta = await contratar()
    await entrar('cris@x.mx')
    await ponerPin('1357')
    return cuenta
  }
  // The sign-out may finish after the call that caused it has returned, so the state is polled
  // instead of read once.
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
    // The PIN itself hasn't changed. It is refused because he no longer belongs to the business,
    // and a restart must not bring him back either.
    expect(await abre('cris@x.mx', '1357')).toBe(false)
    await apagar()
    expect(await arrancar(carpeta)).toBe('/auth-usuarios')
    nadieDentro()
  })

  it.each<[string, string, boolean]>([
    ['goes on working when the session has merely run out', 'sesion_expirada', true],
    ['must type the PIN again when it was closed from elsewhere', 'sesion_invalida', false],
  ])('and came in by the PIN %s', async (_, error, sigue) => {
    await entrar('ana@x.mx')
    await ponerPin('2468')
    const sesion = buscar('ServicioSesion')
    await volver(ADMINISTRADOR, '2468')
    await sesion.renovarSesion({ forzar: true })
    // The two cases differ only in the error that comes with the 401. An expired session leaves
    // the person in without a token; one closed from elsewhere locks the till.
    servidor.fallar({ ruta: 'POST /v1/sesion/renovar', estado: 401, cuerpo: { error } })
    await sesion.manejarSesionPerdida()
    const { tieneSesion, token } = buscar('EstadoSesion')
    expect([tieneSesion, token]).toEqual([sigue, undefined])
    servidor.sinFallas()
  })

  it('types his PIN once, also when his session was closed while the till was off', async () => {
    await entrar('ana@x.mx')
    await ponerPin('2468')
    servidor.nube.almacen.hacer('DELETE FROM sesiones')
    await volver(ADMINISTRADOR, '2468')
    // The till opens by the PIN first and learns afterwards that the session is gone. The token is
    // dropped, but he has just typed his PIN and isn't asked for it again.
    await vi.waitFor(() => expect(buscar('EstadoSesion').token).toBeUndefined())
    expect(buscar('EstadoSesion')).toMatchObject({ tieneSesion: true, usuarioActual: { email: 'ana@x.mx' } })
  })

  it('stays in when several notice at once that his session is over', async () => {
    await entrar('ana@x.mx')
    await ponerPin('2468')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    servidor.nube.almacen.hacer('DELETE FROM sesiones')
    // The spy is set after the test's own lock, so a call that it sees comes from the service. It
    // still runs the real method.
    const bloquear = vi.spyOn(sesion, 'bloquear')
    await sesion.entrarConPin(ADMINISTRADOR, '2468')
    await Promise.all([sesion.manejarSesionPerdida(), sesion.manejarSesionPerdida()])
    expect(buscar('EstadoSesion')).toMatchObject({ tieneSesion: true, token: undefined })
    expect(bloquear).not.toHaveBeenCalled()
  })

  it('finds the till locked when he locked it while his session ended', async () => {
    await entrar('ana@x.mx')
    await ponerPin('2468')
    const sesion = buscar('ServicioSesion')
    sesion.bloquear()
    servidor.nube.almacen.hacer('DELETE FROM sesiones')
    await sesion.entrarConPin(ADMINISTRADOR, '2468')
    // The real method is bound before the spy takes its place, so that the mock can still store
    // the secret after locking.
    const guardar = plataforma.secretos.guardar.bind(plataforma.secretos)
    const espia = vi.spyOn(plataforma.secretos, 'guardar').mockImplementation((nombre, valor) => {
      // Locks the till in the middle of the handling, at the moment when a secret is being stored.
      // What runs after that must notice the lock and not put the person back in.
      sesion.bloquear()
      return guardar(nombre, valor)
    })
    await sesion.manejarSesionPerdida()
    expect(espia).toHaveBeenCalled()
    expect(buscar('EstadoSesion').tieneSesion).toBe(false)
  })

  it.each([
    ['the owner', 'ana@x.mx', 'ADMINISTRADOR'],
    ['a cashier, with the rights he had', 'cris@x.mx', 'VENDEDOR'],
  ])('goes on under his own name when he is %s', async (_, correo, rol) => {
    if (rol === 'VENDEDOR') {
      await cajero()
      await conceder(['pag.articulos.listar'])
    } else {
      await entrar(correo)
      await ponerPin('2468')
    }
    const { idUsuario } = buscar('EstadoSesion').usuarioActual
    servidor.fallar({ ruta: 'POST /v1/sesion/renovar', estado: 401, cuerpo: { error: 'sesion_expirada' } })
    await buscar('ServicioSesion').manejarSesionPerdida()
    // He came in with his password here, so the expired session does sign him out, unlike someone
    // who came in by PIN. The PIN must then bring back the same id, address and role.
    await fuera()
    await volver(correo, rol === 'VENDEDOR' ? '1357' : '2468')
    expect(buscar('EstadoSesion').usuarioActual).toMatchObject({ idUsuario, email: correo, rol })
    expect(['pag.articulos.listar', 'pag.ventas.crear'].map(clave => tienePermiso(clave))).toEqual([
      true,
      rol === 'ADMINISTRADOR',
    ])
  })
})

it('a business that has moved is asked at its new address, from the first question on and after a restart', async () => {
  await entrar('ana@x.mx')
  const cuerpo = { error: 'celda_incorrecta', url_api: 'https://otra.x.mx/' }
  servidor.fallar({ ruta: 'POST /v1/sesion/renovar', estado: 409, cuerpo })
  await buscar('ServicioSesion').renovarSesion({ forzar: true })
  expect(urlBaseNube()).toBe('https://otra.x.mx')
  // The request is caught before it leaves, so only its address and headers are looked at.
  const pedidas = vi.spyOn(plataforma.http, 'pedir').mockRejectedValue(new Error('sin red'))
  await new ClienteApi().get('/v1/mensajes').catch(() => {})
  const { url, encabezados } = pedidas.mock.lastCall![0]
  expect(url).toBe('https://otra.x.mx/v1/mensajes')
  // There, too, it opens with the real key.
  expect(encabezados!.authorization).not.toBe(`Bearer ${buscar('EstadoSesion').token}`)
  pedidas.mockRestore()
  await apagar()
  // The address is held in the module and would outlive a restart within one process. Clearing it
  // makes sure that the one found later was read from the folder.
  fijarUrlNegocio()
  const alAnunciar = vi.fn(urlBaseNube)
  const { abrirSesionNube } = EstadoSesion.prototype
  // The spy sits on the prototype because the restart builds a new `EstadoSesion`. It notes the
  // address in force just before the session opens, then runs the real method on the same object.
  // Were the address set later, the first questions would go to the old place.
  vi.spyOn(EstadoSesion.prototype, 'abrirSesionNube').mockImplementation(function (
    this: EstadoSesion,
    ...de
  ) {
    alAnunciar()
    abrirSesionNube.apply(this, de)
  })
  await arrancar(plataforma.carpeta)
  expect(alAnunciar).toHaveReturnedWith('https://otra.x.mx')
})

it('the session of one business never stands before the data of another: all that it has would come into them', async () => {
  const otro = crearCuenta(servidor.nube, { correo: 'b@x.mx', contrasena: 'secreta1234', negocio: 'Otro' })
  await entrar('ana@x.mx')
  const { token } = buscar('EstadoSesion')
  const abiertos = new Set<string | undefined>()
  // Runs at once and again when the token or the open business changes, noting which business is
  // open while Ana's token is in place. If the other base opened before her token was gone, even
  // for a moment, the set would hold two ids.
  const soltar = autorun(() => {
    if (buscar('EstadoSesion').token === token) abiertos.add(buscar('BaseLocal').claveEmpresa)
  })
  await entrar('b@x.mx', otro.negocio)
  soltar()
  expect(buscar('BaseLocal').claveEmpresa).toBe(otro.negocio)
  expect([...abiertos]).toEqual([negocio])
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
  // The choice has been traded in once already, so it is worth nothing now, although the account
  // and the business are right.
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
  // Spaces and capitals in the name don't matter, a wrong PIN and an unknown name are refused
  // alike. The two failures stay below the five that would start a wait.
  const dentro = await Promise.all(casos.map(([quien, pin]) => abre(quien, pin)))
  expect(dentro).toEqual([true, true, false, false])
  await activarUsuarioLocal(id, false)
  expect(await abre('lupita', '1234')).toBe(false)
})

it('a seller goes with the work that she does into the account made for it, and opens no business besides', async () => {
  await ponerPin('2468')
  await agregarVendedorLocal('lupita', '1234')
  const alta = { negocio: 'La de Eva', correo: 'eva@x.mx', contrasena: 'secreta1234', documentos: [] }
  await buscar('ServicioSesion').registrarNegocio(alta)
  expect((await leerUsuariosLocales()).map(({ usuario }) => usuario)).toEqual(['lupita'])
  expect(await volver('lupita', '1234')).toBe(true)
  // The owner has to be in before another business can take the till; with Lupita in, that would
  // be refused.
  await volver(ADMINISTRADOR, '2468')
  // The till goes to another shop.
  await entrar('ana@x.mx')
  expect([await abre('lupita', '1234'), await leerUsuariosLocales()]).toEqual([false, []])
  // Nor does whoever worked here without an account open the one that comes in beside it.
  await buscar('ServicioSesion').salirDeLaCuenta()
  expect(await volver(ADMINISTRADOR, '2468')).toBe(true)
  await agregarVendedorLocal('rosa', '1234')
  await entrar('ana@x.mx')
  expect(await abre('rosa', '1234')).toBe(false)
  await ponerPin('9876')
  await agregarVendedorLocal('rosa', '5678')
  // Two sellers called rosa exist, one in the work without an account and one in Ana's business.
  // The PIN of the first must not open the second.
  expect([await abre('rosa', '1234'), await volver('rosa', '5678')]).toEqual([false, true])
})

it('a seller who has tried too often comes in at once with the PIN that the owner gives her', async () => {
  const { id } = await agregarVendedorLocal('lupita', '1234')
  for (let i = 0; i < 5; i++) await abre('lupita', '4321')
  expect(await abre('lupita', '1234')).toBe(false)
  // A new PIN ends the wait at once. Without that she would be refused with the right one until
  // the time is up.
  await guardarPinUsuarioLocal(id, '5678')
  expect(await abre('lupita', '5678')).toBe(true)
})

it('sellers that can’t be opened are told as locked, and nobody is written over them', async () => {
  const lupita = await agregarVendedorLocal('lupita', '1234')
  // The stored sellers can't be read for a while. If that were taken for an empty list, adding
  // beto would save a list with him alone. The last line checks that Lupita is still there,
  // unchanged and active.
  const leer = vi.spyOn(plataforma.secretos, 'leer').mockRejectedValue(new Error('BAD_DECRYPT'))
  await expect(agregarVendedorLocal('beto', '1234')).rejects.toThrow('Este equipo está bloqueado')
  await expect(activarUsuarioLocal(lupita.id, false)).rejects.toThrow('Este equipo está bloqueado')
  await expect(abre('lupita', '1234')).rejects.toThrow('Este equipo está bloqueado')
  leer.mockRestore()
  expect(await leerUsuariosLocales()).toEqual([lupita])
})
