/*
 * Tests the cloud over real HTTP and WebSocket connections: rows, sessions, failures made on
 * purpose and who sees whose location. Each test starts a new server whose clock stands still
 * until the test moves it. Most steps go through entrar, which makes an account and signs it in,
 * and subir, which sends rows with the token from there. The last group works on the database
 * directly, since it needs a different temperament in each case.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { Almacen } from './Almacen'
import { subir as subirFilas, vivas } from './filas'
import { agregarPersona, crearCuenta } from './rutasSesion'
import { ServidorNube } from './ServidorNube'
import { leerCaracter } from './temple'

// biome-ignore lint/suspicious/noExplicitAny: answers of every shape
type Json = Record<string, any>

/**
 * Padded to twelve digits, so that the ids sort as their numbers do: uuid(3) ends in 000000000003.
 */
const uuid = (n: number) => `00000000-0000-7000-8000-${String(n).padStart(12, '0')}`
let servidor: ServidorNube
let ahora: number

beforeEach(async () => {
  ahora = Date.UTC(2026, 0, 1)
  servidor = new ServidorNube({ reloj: () => ahora, temple: 'guarda', rarezas: [] })
  await servidor.escuchar()
})
afterEach(() => servidor.cerrar())

/**
 * The route is method and path in one text, split at the space. The HTTP status comes back as
 * estado, next to the fields of the answer, which would win if they had the same name.
 */
async function pedir(ruta: string, cuerpo?: unknown, token = '') {
  const [metodo, camino] = ruta.split(' ')
  const respuesta = await fetch(servidor.url + camino, {
    method: metodo,
    headers: { authorization: `Bearer ${token}` },
    body: cuerpo ? JSON.stringify(cuerpo) : undefined,
  })
  return { estado: respuesta.status, ...((await respuesta.json()) as Json) } as Json
}

/** Signs in with a new account, or with the first one's rights as somebody else. */
async function entrar(correo: string, { rol = '', negocio = '' } = {}) {
  // Made directly in the cloud, without a request. A role also puts the account on the staff of
  // the given business; a business without a role is one that the account doesn't belong to.
  const nueva = crearCuenta(servidor.nube, {
    correo,
    contrasena: 'secreta123',
    negocio: `Tienda de ${correo}`,
  })
  if (rol) agregarPersona(servidor.nube, negocio, nueva.cuenta, rol)
  // Signing in takes two steps: the password gives a token for choosing, and the choice of a
  // business gives the pair of tokens.
  const { token_eleccion } = await pedir('POST /v1/sesion', { correo, contrasena: 'secreta123' })
  return pedir('POST /v1/sesion/negocio', { token_eleccion, id_tenant: negocio || nueva.negocio })
}

const subir = (token: string, ...cambios: Json[]) => pedir('POST /v1/sync/subir', { cambios }, token)

describe('rows', () => {
  it('come back whole, once, in pages and in the order of their changes', async () => {
    const { acceso } = await entrar('ana@x.mx')
    // Sent as 3, 1, 2 in one upload, but expected back as 2, 3: there the id decides. Row 1 comes
    // last because it is changed again afterwards.
    const cambios = [3, 1, 2].map(n => ({
      tabla: 'productos',
      id: uuid(n),
      campos: { nombre: `P${n}`, precio: n },
    }))
    expect((await subir(acceso, ...cambios)).resultados.map((r: Json) => r.estado)).toEqual(
      Array(3).fill('aceptado'),
    )
    await subir(acceso, { tabla: 'productos', id: uuid(1), campos: { precio: 9 } })
    const leidas: Json[] = []
    let lugar = ''
    for (let completo = false; !completo; ) {
      const pagina = await pedir(`GET /v1/sync/cambios?tabla=productos&limite=2${lugar}`, undefined, acceso)
      leidas.push(...pagina.filas)
      // The place to go on from is version and id together. With two rows a page, the three rows
      // take more than one request, and none may come twice.
      lugar = `&version=${pagina.siguiente.version}&id=${pagina.siguiente.id}`
      completo = pagina.completo
    }
    expect(leidas.map(f => [f.nombre, f.precio])).toEqual([
      ['P2', 2],
      ['P3', 3],
      ['P1', 9],
    ])
    // The last place stays usable: asking from there again gives an empty, complete page until
    // something changes.
    const despues = await pedir(`GET /v1/sync/cambios?tabla=productos${lugar}`, undefined, acceso)
    expect(despues).toMatchObject({ filas: [], completo: true })
  })

  it('belong to one business, and what is wrong with one holds up no other', async () => {
    const [ana, beto] = [await entrar('ana@x.mx'), await entrar('beto@x.mx')]
    // The cashier works in Ana's business, so her rows must show up for Ana and not for Beto.
    const cajera = await entrar('cris@x.mx', { rol: 'cajero', negocio: ana.negocio.id })
    const { resultados } = await subir(
      cajera.acceso,
      { tabla: 'configuracion', id: uuid(1), campos: { clave: 'negocio' } },
      // A record without a table of its own, which can't be turned into a setting.
      { tabla: 'configuracion', id: uuid(2), campos: { clave: `clientes.trato.${uuid(2)}` } },
      { tabla: 'configuracion', id: uuid(2), campos: { clave: 'negocio' } },
      { tabla: 'usuarios', id: uuid(1), campos: {} },
      { tabla: 'clientes', id: '1', campos: {} },
      { tabla: 'clientes', id: uuid(1), campos: { nombre: 'Luz' } },
    )
    // One result for each change, in the order they were sent: the code of a refusal, or else the
    // state. The last one is accepted although others before it failed.
    expect(resultados.map((r: Json) => r.codigo ?? r.estado)).toEqual([
      'sin_permiso',
      'aceptado',
      'sin_permiso',
      'datos_invalidos',
      'datos_invalidos',
      'aceptado',
    ])
    const clientes = 'GET /v1/sync/cambios?tabla=clientes'
    expect((await pedir(clientes, undefined, ana.acceso)).filas).toMatchObject([{ nombre: 'Luz' }])
    expect((await pedir(clientes, undefined, beto.acceso)).filas).toEqual([])
  })

  it('are announced to the other sessions of the business', async () => {
    const ana = await entrar('ana@x.mx')
    const cajera = await entrar('cris@x.mx', { rol: 'cajero', negocio: ana.negocio.id })
    const oir = async (token: string) => {
      const socket = new WebSocket(`${servidor.url.replace('http', 'ws')}/v1/sync/vivo?acceso=${token}`)
      const mensajes: string[] = []
      socket.on('message', m => mensajes.push(String(m)))
      await new Promise(abierto => socket.once('open', abierto))
      return { mensajes, socket }
    }
    const [propio, ajeno] = [await oir(ana.acceso), await oir(cajera.acceso)]
    // Listening starts before the upload, or the message could come and go unheard.
    const oido = new Promise(llega => ajeno.socket.once('message', llega))
    await subir(ana.acceso, { tabla: 'clientes', id: uuid(1), campos: {} })
    await oido
    // The sender's own channel stays silent, because alCambiar skips the session that made the
    // change.
    expect([propio.mensajes, ajeno.mensajes]).toEqual([[], ['{"tipo":"sync"}']])
  })
})

describe('sessions', () => {
  it('expire, are renewed, and end for whoever brings an old token', async () => {
    const { acceso, refresh } = await entrar('ana@x.mx')
    // One second more than the 900 that an access token lasts by default. The session itself is
    // still there, so the answer is token_expirado and not sesion_invalida.
    ahora += 901_000
    expect(await pedir('GET /v1/servicios', undefined, acceso)).toMatchObject({
      estado: 401,
      error: 'token_expirado',
    })
    const renovar = (token: string) => pedir('POST /v1/sesion/renovar', { refresh: token })
    const segunda = await renovar(refresh)
    expect((await pedir('GET /v1/servicios', undefined, segunda.acceso)).estado).toBe(200)
    // The answer may have been lost: the former token works once more.
    const tercera = await renovar(refresh)
    expect(tercera.estado).toBe(200)
    // With this the first token is out of reach. The first renewal made it the former one, the
    // second put the token of segunda in that place, and this one puts that of tercera there.
    await renovar(tercera.refresh)
    expect(await renovar(refresh)).toMatchObject({ estado: 401, error: 'sesion_invalida' })
    // This token worked a moment ago and the clock hasn't moved, so it isn't expiry: the stale
    // refresh token has ended the whole session.
    expect(await pedir('GET /v1/servicios', undefined, segunda.acceso)).toMatchObject({
      error: 'sesion_invalida',
    })
  })

  it('open no business of somebody else, and end when somebody is dropped', async () => {
    const ana = await entrar('ana@x.mx')
    // No role is given, so Beto has a valid password but isn't on Ana's staff, and choosing her
    // business is refused.
    const ajena = await entrar('beto@x.mx', { negocio: ana.negocio.id })
    expect(ajena).toMatchObject({ estado: 403, error: 'sin_permiso' })
    const cajera = await entrar('cris@x.mx', { rol: 'cajero', negocio: ana.negocio.id })
    const { empleados } = await pedir('GET /v1/empleados', undefined, ana.acceso)
    const id = empleados.find((e: Json) => e.rol === 'cajero').id_usuario
    expect(await pedir(`DELETE /v1/empleados/${id}`, undefined, cajera.acceso)).toMatchObject({
      error: 'sin_permiso',
    })
    expect(await pedir(`DELETE /v1/empleados/${id}`, undefined, ana.acceso)).toMatchObject({
      resultado: 'correo_liberado',
    })
    // The access token hasn't expired, but a session counts only while its account is on the
    // staff, so it ends with the very next request.
    expect(await pedir('GET /v1/servicios', undefined, cajera.acceso)).toMatchObject({
      error: 'sesion_invalida',
    })
  })
})

it('goes wrong as it is told', async () => {
  const ana = await entrar('ana@x.mx')
  const fila = { tabla: 'clientes', id: uuid(1), campos: {} }
  const ruta = 'POST /v1/sync/subir'
  // Both failures fit the same route and are used in the order they were added, once each.
  servidor.fallar({ ruta, veces: 1, respuesta: 'cortada', trasHacer: true })
  servidor.fallar({ ruta, veces: 1, estado: 503, cuerpo: { error: 'lleno' } })
  await expect(subir(ana.acceso, fila)).rejects.toThrow()
  // The upload took effect although its answer was lost. This request has another route and so
  // uses up no failure.
  expect((await pedir('GET /v1/sync/cambios?tabla=clientes', undefined, ana.acceso)).filas).toHaveLength(1)
  expect(await subir(ana.acceso, fila)).toMatchObject({ estado: 503, error: 'lleno' })
  expect((await subir(ana.acceso, fila)).estado).toBe(200)
})

it('tells nobody where his colleagues are, but who runs the shop and whom the owner lets', async () => {
  const ana = await entrar('ana@x.mx')
  const negocio = ana.negocio.id
  const [beto, cris] = [
    await entrar('beto@x.mx', { rol: 'cajero', negocio }),
    await entrar('cris@x.mx', { rol: 'cajero', negocio }),
  ]
  // The middle part of the token is its payload, and sub in it is the id of the account.
  const cuentaDe = ({ acceso }: Json) => JSON.parse(atob(acceso.split('.')[1])).sub as string
  const tabla = 'ubicaciones_usuario'
  const fila = (n: number, quien: Json) => ({ tabla, id: uuid(n), campos: { id_cuenta: cuentaDe(quien) } })
  await subir(beto.acceso, fila(1, beto))
  await subir(cris.acceso, fila(2, cris))
  // Cris tries to write over Beto's row, and then to add a new one in Beto's name.
  const ajena = await subir(cris.acceso, fila(1, cris), fila(3, beto))
  expect(ajena.resultados.map((r: Json) => r.codigo)).toEqual(['sin_permiso', 'sin_permiso'])
  const ve = async ({ acceso }: Json) =>
    (await pedir(`GET /v1/sync/cambios?tabla=${tabla}`, undefined, acceso)).filas.map((f: Json) => f.id)
  // The owner sees both rows, each cashier only her own or his own.
  expect([await ve(ana), await ve(beto), await ve(cris)]).toEqual([[uuid(1), uuid(2)], [uuid(1)], [uuid(2)]])
  const clave = `permisos_empleado.${cuentaDe(cris)}`
  // The permission is an ordinary settings row whose key ends in the account id. It must work for
  // the session that is already open.
  const permisos = { tabla: 'configuracion', id: uuid(9), campos: { clave, permisos: ['mod.monitoreo'] } }
  await subir(ana.acceso, permisos)
  expect(await ve(cris)).toEqual([uuid(1), uuid(2)])
})

describe('a column that nobody has named', () => {
  const fila = { tabla: 'ventas', id: uuid(1), campos: { folio: 'A-1', total: 12.5, usuario: 'ana' } }
  // The temperament, the answer to the upload, and what is stored in the end. Only usuario is
  // treated differently from case to case.
  it.each([
    ['guarda', 'aceptado', { folio: 'A-1', total: 12.5, usuario: 'ana' }],
    ['tira', 'aceptado', { folio: 'A-1', total: 12.5 }],
    ['rechaza', 'datos_invalidos', undefined],
  ] as const)('%s', async (temple, respuesta, guardada) => {
    const almacen = new Almacen(undefined, leerCaracter({ temple, rarezas: [] }))
    almacen.hacer("INSERT INTO negocios (id, nombre) VALUES ('tienda', 'Tienda')")
    const [resultado] = subirFilas(almacen, 'tienda', 'dueno', [fila])
    expect(resultado!.codigo ?? resultado!.estado).toBe(respuesta)
    const [suya] = vivas(almacen, 'tienda', 'ventas')
    // The columns that the cloud adds are set to undefined, which toEqual ignores. After a refusal
    // there is no row, and the whole expression is undefined.
    expect(suya && { ...suya, id: undefined, id_tenant: undefined, actualizado_en: undefined }).toEqual(
      guardada,
    )
    almacen.cerrar()
  })
})
