/*
 * Tries from inside a page what its ports give away, against a cloud server and a host that really
 * run. Before each test a shop is set up afresh: its owner has an account and the PIN 2468, a
 * seller exists only at this till with the PIN 1234, and a cashier has a cloud account of her own
 * that also belongs to the shop. The tests then act as one of these through the page, and compare
 * what the page is told with what the host and the cloud hold. The helpers share the variables
 * below, which hold good for one test only.
 */
import { randomUUID } from 'node:crypto'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { esClave } from '#cloud/claves'
import { subir as subirFilas } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { hashPin } from '#data/secure/pin'
import type { Acceso, CuentaAbierta } from '#platform/Acceso'
import type { SolicitudHttp } from '#platform/Http'
import { type PlataformaDePrueba, plataformaDePrueba } from '#platform/node/plataformaDePrueba'
import type { Plataforma } from '#platform/Plataforma'
import { conAnfitrion } from './pruebas'

/** Somebody who has the browser's console, and with it every port that a page has. */
let pagina: Plataforma
/**
 * The page's door, reached through the channel like its other ports.
 */
let acceso: Acceso
/**
 * The host's own side. Tests look here for what the page must not see, and watch here what is sent
 * on to the cloud.
 */
let equipo: PlataformaDePrueba
let nube: ServidorNube
let negocio: string
/**
 * The account's number, not that of a shop: the cashier also has a shop of her own.
 */
let cajera: string
let cerrar: () => Promise<void>

const contrasena = 'secreta1234'

/** He types the password of his account; the host asks the login server for a session. */
async function pedirSesion(correo: string, id = negocio, otroCorreo = {}) {
  // The password only yields a token for choosing; the second call trades it for a session in one
  // shop. With otroCorreo a test can claim another address in that second step.
  const { token_eleccion } = await acceso.identificar('/v1/sesion', { app: 'tiendora', correo, contrasena })
  return acceso.pedirSesion('/v1/sesion/negocio', { token_eleccion, id_tenant: id, ...otroCorreo }, '')
}

async function entrar(correo: string, id = negocio): Promise<CuentaAbierta> {
  // The session is not handed to instalar: the host has kept it from the call before, so the two
  // must follow each other.
  await pedirSesion(correo, id)
  return acceso.instalar(false)
}

/** Asks the cloud through the host, as the page does. */
async function pedir(token: string, metodo: SolicitudHttp['metodo'], ruta: string, valor?: unknown) {
  // Goes through the page's http port and not straight to the cloud, so the host sees the token
  // and may refuse or change the request.
  const { estado, cuerpo } = await pagina.http.pedir({
    metodo,
    url: nube.url + ruta,
    encabezados: { authorization: `Bearer ${token}` },
    ...(valor !== undefined && { cuerpo: { tipo: 'json', valor } }),
  })
  // An answer without a body becomes null; parsing an empty text would throw.
  return { estado, datos: JSON.parse(new TextDecoder().decode(cuerpo) || 'null') }
}

beforeEach(async () => {
  // The cloud listens first, because the host's platform needs its address.
  nube = new ServidorNube({ temple: 'guarda', rarezas: [] })
  await nube.escuchar()
  negocio = crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena, negocio: 'Abarrotes Ana' }).negocio
  // Creating the account also creates a shop, from which only the account is used here; the next
  // step makes it a cashier in the owner's shop.
  cajera = crearCuenta(nube.nube, { correo: 'cris@x.mx', contrasena, negocio: 'La de Cris' }).cuenta
  agregarPersona(nube.nube, negocio, cajera, 'cajero')
  equipo = await plataformaDePrueba(undefined, nube.url)
  const anfitrion = await conAnfitrion(equipo)
  pagina = anfitrion.pagina
  acceso = pagina.acceso!
  cerrar = anfitrion.cerrar
  // The order matters: the PIN belongs to whoever is in, and only somebody who administers the
  // shop may add a seller.
  await entrar('ana@x.mx')
  await acceso.cambiarPin('2468', '')
  await acceso.agregarVendedor('lupita', '1234', negocio)
})
afterEach(async () => {
  // In the reverse order of the start, so nothing loses what it still leans on.
  await cerrar()
  await equipo.cerrar()
  await nube.cerrar()
})

async function comoLupita(): Promise<CuentaAbierta> {
  // Leaves first, whoever was in, so a test can call this at any point. What comes back is the
  // account as the page sees it, with the token that the page was lent.
  await acceso.cerrar()
  const entrada = await acceso.entrarConPin(negocio, 'lupita', '1234', {})
  if (!entrada.bien) throw new Error('No entró')
  return entrada.enlace!
}

/**
 * True as long as the owner's PIN is still the one from the start; tests ask this after attempts
 * to change it.
 */
const abreLaDuena = async () => (await acceso.probarPin(negocio, 'administrador', '2468')).bien

it('no page reads or writes a PIN, nor whatever else lets somebody in', async () => {
  await comoLupita()
  // A complete record for the owner with a known PIN. Had one of the writes below worked, 1111
  // would open the till as administrator.
  const suya = { correo: 'ana@x.mx', idTenant: negocio, rol: 'ADMINISTRADOR', pin: await hashPin('1111') }
  for (const nombre of ['cuentas_equipo_v1', 'usuarios_locales_v1', 'intentos_pin_v1', 'jornada_pin_x']) {
    // Reading, writing and deleting are all refused, by the names themselves: the last one needn't
    // exist to be refused.
    await expect(pagina.secretos.leer(nombre)).rejects.toThrow('entrada')
    await expect(pagina.secretos.guardar(nombre, JSON.stringify([suya]))).rejects.toThrow('entrada')
    await expect(pagina.secretos.borrar(nombre)).rejects.toThrow('entrada')
  }
  // The refusals alone don't prove that nothing was written, so the invented PIN is tried and the
  // real one, too.
  expect((await acceso.entrarConPin(negocio, 'administrador', '1111', {})).bien).toBe(false)
  expect(await abreLaDuena()).toBe(true)
  // Read on the host's side, where it is allowed, to know the very secrets that must not show up
  // in the page.
  const guardado = JSON.parse((await equipo.secretos.leer('cuentas_equipo_v1'))!)[0]
  // Everything that the door tells the page about people, put into one text, including the account
  // of a fresh entry.
  const visible = JSON.stringify([
    await acceso.cuentas(),
    await acceso.vendedores(negocio),
    await comoLupita(),
  ])
  // The length shows that there was a real secret to look for; without it, an empty value or a
  // very short one would say nothing about what the page can see.
  for (const secreto of [guardado.pin, guardado.token, guardado.refresh])
    expect([secreto.length > 20, visible.includes(secreto)]).toEqual([true, false])
})

it('a seller gives nobody a PIN or rights, and lets herself in as nobody else', async () => {
  await comoLupita()
  // Functions and not promises, so that each attempt starts only when the one before has been
  // refused, and its source can name it if the test fails.
  const intentos: (() => Promise<unknown>)[] = [
    () => acceso.agregarVendedor('eva', '1111', negocio),
    () => acceso.cambiarVendedor(negocio, -1, { politica: { puede_precio_bajo_catalogo: true } }),
    () => acceso.avalar(`permisos_empleado.${cajera}`, { permisos: ['acc.usuarios.admin'] }),
    () => acceso.fijarPinJornada('x', '1111'),
    () => acceso.olvidarNegocio(negocio, 'otro'),
    () => acceso.instalar(true),
  ]
  for (const intento of intentos) await expect(intento(), String(intento)).rejects.toThrow()
  // This way in refuses with undefined and doesn't throw, so it can't stand in the list above.
  expect([await acceso.entrarSinPin(negocio), await acceso.entrarSinPin('')]).toEqual([undefined, undefined])
  // These two refuse with a value as well. Naming 2468 as the old PIN doesn't help her either.
  expect([await acceso.cambiarPin('1111', '2468'), await acceso.salirDelEquipo()]).toEqual([
    { bien: false, espera: 0 },
    false,
  ])
  expect(await abreLaDuena()).toBe(true)
})

it('with a shop of her own in the cloud she puts the owner’s people out as little as she becomes one of them', async () => {
  // She administers this second shop, and that must count for nothing in the first one.
  const { negocio: suyo } = crearCuenta(nube.nube, { correo: 'lupita@x.mx', contrasena, negocio: 'Mío' })
  await entrar('lupita@x.mx', suyo)
  await expect(acceso.agregarVendedor('eva', '1111', negocio)).rejects.toThrow('Solo quien administra')
  await expect(acceso.cambiarVendedor(negocio, -1, { pin: '1111' })).rejects.toThrow('Solo quien administra')
  expect(await acceso.entrarSinPin('')).toBeUndefined()
  // Now a session of hers waits at the host without being installed; it must not pass for a right
  // over the owner's shop.
  await pedirSesion('lupita@x.mx', suyo)
  await expect(acceso.olvidarNegocio(negocio, suyo)).rejects.toThrow('Solo quien administra')
  // Forgetting her own shop, or one that doesn't exist, is allowed. The check after it shows that
  // the owner's people are still there.
  for (const anterior of [suyo, 'ninguno']) await acceso.olvidarNegocio(anterior, suyo)
  expect(await abreLaDuena()).toBe(true)
})

it('the owner’s session takes a seller’s sales to the cloud, and nothing that is the owner’s alone', async () => {
  const { token } = await comoLupita()
  // The same token fails when sent straight to the cloud and works through the host: it is only a
  // loan, which the host exchanges for the real session.
  const directo = await fetch(`${nube.url}/v1/empleados`, { headers: { authorization: `Bearer ${token}` } })
  expect(directo.status).toBe(401)
  expect((await pedir(token, 'GET', '/v1/empleados')).estado).toBe(200)

  // Calls that the owner's session could make, but a seller may not. The second is the first in
  // another spelling, with a capital letter and a double slash, and must be recognised as the same
  // path.
  const prohibidas = [
    ['PUT', '/v1/cuenta/pin', { pin: '1111' }],
    ['PUT', '/V1//cuenta/pin', { pin: '1111' }],
    ['PUT', `/v1/empleados/${cajera}/pin`, { pin: '1111' }],
    ['DELETE', `/v1/empleados/${cajera}`, undefined],
    ['PUT', '/v1/mercadopago/config', { accessToken: 'de-lupita', activo: true }],
    ['POST', '/v1/mercadopago/oauth/iniciar', {}],
    ['POST', '/v1/facturacion/csd', { csd: { cer: 'x', key: 'x' } }],
  ] as const
  for (const [metodo, ruta, valor] of prohibidas)
    expect((await pedir(token, metodo, ruta, valor)).estado, ruta).toBe(403)
  // Looks into the cloud's own store, since an answer of 403 alone doesn't show that the PIN
  // stayed as it was.
  const [{ pin }] = nube.nube.almacen.todas<{ pin: string }>(
    "SELECT pin FROM cuentas WHERE correo = 'ana@x.mx'",
  ) as [{ pin: string }]
  expect(esClave('2468', pin)).toBe(true)

  // What she was given goes with her.
  await acceso.cerrar()
  // Closing forgets the page's keys, so a token that was noted down earlier is worth nothing
  // afterwards.
  expect((await pedir(token, 'GET', '/v1/empleados')).estado).toBe(401)
})

it('rights that nobody granted wait in the queue for ever, also for the owner’s session', async () => {
  const clave = `permisos_empleado.${cajera}`
  const derechos = { id_empleado: cajera, permisos: ['acc.usuarios.admin'] }
  // The last number serves twice, for a customer and for a note in the configuration: rows are
  // told apart by table and number together.
  const [otorgada, codigos, cliente] = [randomUUID(), randomUUID(), randomUUID()]
  const cambios = [
    { tabla: 'clientes', id: cliente, campos: { nombre: 'Beto' } },
    { tabla: 'configuracion', id: otorgada, campos: { clave, ...derechos } },
    { tabla: 'configuracion', id: codigos, campos: { clave: 'autorizaciones', telefono: '5511112222' } },
    { tabla: 'configuracion', id: cliente, campos: { clave: `nota.${cliente}`, telefono: '5511112222' } },
  ]
  const subir = async (token: string, filas: unknown[] = cambios) => {
    const { datos } = await pedir(token, 'POST', '/v1/sync/subir', { cambios: filas })
    // Gives a pair for each row: whether the answer at this place is about the row sent at this
    // place, and whether it was accepted.
    return datos.resultados.map((r: { id: string; estado: string }, i: number) => [
      r.id === (filas[i] as { id: string }).id,
      r.estado === 'aceptado',
    ])
  }
  // Even a refused row has its answer in the right place, so the page's queue can match answers to
  // rows by order.
  const [si, no] = [
    [true, true],
    [true, false],
  ]
  // The customer and the note pass. The rights and the telephone for authorisations wait, because
  // nobody who may has vouched for them at this till.
  expect(await subir((await comoLupita()).token)).toEqual([si, no, no, si])
  const duena = await acceso.entrarConPin(negocio, 'administrador', '2468', {})
  const { token } = (duena.bien && duena.enlace) as CuentaAbierta
  // The owner's own token changes nothing: what counts is what was vouched for, not who happens to
  // be in when the queue goes up.
  expect(await subir(token)).toEqual([si, no, no, si])

  await acceso.avalar(clave, { ...derechos, permisos: ['pag.ventas.crear'] })
  // She has vouched for fewer rights than the row holds, so it is refused until its content
  // matches, as in the next step.
  expect(await subir(token, [cambios[1]])).toEqual([no])
  const suya = { clave, id_empleado: cajera, permisos: ['pag.ventas.crear'] }
  expect(await subir(token, [{ ...cambios[1], campos: suya }])).toEqual([si])
  // The same content under a new number passes too: these rights are vouched for by their key and
  // not by the row's number.
  expect(await subir(token, [{ ...cambios[1], id: randomUUID(), campos: suya }])).toEqual([si])
  // The cloud has the row now: neither a part of it nor its end passes for something else.
  const partes = [{ permisos: derechos.permisos }, { borrado_en: '2026-01-01' }, { clave: `x.${otorgada}` }]
  // Each of these rows leaves out what would give it away: one has no key, one only deletes, one
  // renames the key. They are recognised by the number of the row that the cloud already has.
  expect(
    await subir(
      token,
      partes.map(campos => ({ ...cambios[1], campos })),
    ),
  ).toEqual([no, no, no])
})

it('customers pay to the account that the owner has named, whatever a seller puts into the queue', async () => {
  // One number for every row in this test, so that each later upload changes the row that the
  // first one made.
  const fila = randomUUID()
  const subir = async (token: string, ...campos: Record<string, unknown>[]) => {
    const cambios = campos.map(uno => ({ tabla: 'configuracion', id: fila, campos: uno }))
    const { datos } = await pedir(token, 'POST', '/v1/sync/subir', { cambios })
    return datos.resultados.map(({ estado }: { estado: string }) => estado === 'aceptado')
  }
  const duena = await acceso.entrarConPin(negocio, 'administrador', '2468', {})
  const suya = { clabe_normal: '012180001234567890', banco_normal: 'Del Centro', direccion: 'Calle 5' }
  // Vouched for while the owner is in; only then may the queue take the row up.
  await acceso.avalar('negocio', suya)
  const { token } = (duena.bien && duena.enlace) as CuentaAbierta
  expect(await subir(token, { clave: 'negocio', ...suya })).toEqual([true])
  const ajena = { clabe_normal: '646180009999999999' }
  const { token: prestado } = await comoLupita()
  await expect(acceso.avalar('negocio', ajena)).rejects.toThrow('Solo quien administra')
  // Another account is refused with and without the key, and so is a changed street. The last
  // attempt only repeats what the owner has said, and passes even from a seller.
  const intentos = [ajena, { clave: 'negocio', ...ajena }, { direccion: 'Calle 6' }, suya]
  expect(await subir(prestado, ...intentos)).toEqual([false, false, false, true])
  // A row that a seller left in the queue doesn't slip through when the owner comes in later.
  const otraVez = await acceso.entrarConPin(negocio, 'administrador', '2468', {})
  expect(await subir(((otraVez.bien && otraVez.enlace) as CuentaAbierta).token, ajena)).toEqual([false])
})

/** Rows of the configuration, and which of them the cloud takes from here. */
async function subirAjustes(token: string, ...filas: [id: string, campos: Record<string, unknown>][]) {
  const cambios = filas.map(([id, campos]) => ({ tabla: 'configuracion', id, campos }))
  const { datos } = await pedir(token, 'POST', '/v1/sync/subir', { cambios })
  // One truth value for each row, in the order in which they were sent.
  return datos.resultados.map(({ estado }: { estado: string }) => estado === 'aceptado')
}

async function comoDuena(): Promise<string> {
  // Enters with the owner's PIN and gives the token lent for that entry. Earlier tokens of this
  // page stop working with it.
  const entrada = await acceso.entrarConPin(negocio, 'administrador', '2468', {})
  return ((entrada.bien && entrada.enlace) as CuentaAbierta).token
}

it('how the shop sells is what its owner has said last, whatever a seller puts into the queue', async () => {
  const [ventas, otra] = [randomUUID(), randomUUID()]
  const token = await comoDuena()
  const reglas = { permitir_stock_negativo: true, permitir_precio_menor_catalogo: true }
  // First her word at the till, then the row: the other way round it would be refused.
  await acceso.avalar('ventas', reglas)
  expect(await subirAjustes(token, [ventas, { clave: 'ventas', ...reglas }])).toEqual([true])
  // On her phone she changes her mind: what she had said at this till is nobody's to repeat.
  const suFila = { tabla: 'configuracion', id: ventas, campos: { permitir_precio_menor_catalogo: false } }
  // Written straight into the cloud's store, past the host, as a change from another device would
  // be.
  subirFilas(nube.nube.almacen, negocio, 'dueno', [suFila])

  const { token: prestado } = await comoLupita()
  // The last name shows that a setting needn't be known beforehand to be the owner's alone.
  const ajustes = ['ventas', 'modulos', 'refaccionaria', 'avisos', 'algo_que_aun_no_existe']
  for (const clave of ajustes)
    await expect(acceso.avalar(clave, { x: true }), clave).rejects.toThrow('Solo quien administra')
  // Each entry holds the row's number, its fields and whether it should pass. Negative stock
  // passes because it is still what she said last; the lower price was true at this till, but her
  // phone has since said false.
  const intentos: [string, Record<string, unknown>, boolean][] = [
    [ventas, { permitir_precio_menor_catalogo: true }, false],
    [ventas, { permitir_stock_negativo: true }, true],
    [ventas, { borrado_en: '2026-01-01' }, false],
    [ventas, { clave: `nota.${ventas}` }, false],
    // A newer row would take the place of hers.
    [otra, { clave: 'ventas', permitir_stock_negativo: true }, false],
    ...ajustes
      .slice(1)
      .map((clave): [string, Record<string, unknown>, boolean] => [randomUUID(), { clave, x: true }, false]),
    // How the owner's phone looks and sounds is hers, too.
    [randomUUID(), { clave: 'preferencias:ana@x.mx', themeMode: 'dark' }, false],
  ]
  const filas = intentos.map(([id, campos]): [string, Record<string, unknown>] => [id, campos])
  const pasan = intentos.map(([, , pasa]) => pasa)
  expect(await subirAjustes(prestado, ...filas)).toEqual(pasan)
  // The same rows get the same answers with her own token, so an old row in the queue can't undo
  // what she decided elsewhere.
  expect(await subirAjustes(await comoDuena(), ...filas)).toEqual(pasan)
})

it('where the shop sells is its owner’s to say, whatever a seller puts into the queue', async () => {
  const [centro, norte, otra] = [randomUUID(), randomUUID(), randomUUID()]
  // Like the helper for settings, but for the table of branches, whose rows are vouched for by
  // number.
  const subir = async (token: string, ...filas: [id: string, campos: Record<string, unknown>][]) => {
    const cambios = filas.map(([id, campos]) => ({ tabla: 'sucursales', id, campos }))
    const { datos } = await pedir(token, 'POST', '/v1/sync/subir', { cambios })
    return datos.resultados.map(({ estado }: { estado: string }) => estado === 'aceptado')
  }
  const enNube = (campos: Record<string, unknown>) =>
    subirFilas(nube.nube.almacen, negocio, 'dueno', [{ tabla: 'sucursales', id: centro, campos }])
  // This branch is in the cloud before the till says anything about it; the other one starts at
  // the till.
  enNube({ nombre: 'Centro', activa: true })
  const duena = await comoDuena()
  const nueva = { nombre: 'Norte', activa: true }
  await acceso.avalar(`sucursal.${norte}`, nueva)
  // Only the name is vouched for here, so a change of this one field is enough for the upload to
  // pass.
  await acceso.avalar(`sucursal.${centro}`, { nombre: 'Del centro' })
  expect(await subir(duena, [norte, nueva], [centro, { nombre: 'Del centro' }])).toEqual([true, true])
  // On her phone she changes her mind.
  enNube({ nombre: 'La primera' })

  const { token: prestado } = await comoLupita()
  await expect(acceso.avalar(`sucursal.${norte}`, { activa: false })).rejects.toThrow('Solo quien administra')
  // Not even the name that she once vouched for passes, since she has changed it in the cloud. A
  // new branch with the very content vouched for fails as well, because its number is another.
  const intentos: [string, Record<string, unknown>, boolean][] = [
    [norte, { activa: false }, false],
    [norte, { borrado_en: '2026-01-01' }, false],
    [centro, { nombre: 'Del centro' }, false],
    [otra, nueva, false],
    // The cloud may hear again what it says itself.
    [norte, { nombre: 'Norte' }, true],
  ]
  const filas = intentos.map(([id, campos]): [string, Record<string, unknown>] => [id, campos])
  const pasan = intentos.map(([, , pasa]) => pasa)
  expect(await subir(prestado, ...filas)).toEqual(pasan)
  const otraVez = await comoDuena()
  expect(await subir(otraVez, ...filas)).toEqual(pasan)

  // Its end is hers, too, and is told again where the answer got lost; nobody brings it back.
  const fin = { borrado_en: '2026-02-01T00:00:00Z' }
  // A deletion needs her word like any other change.
  await acceso.avalar(`sucursal.${norte}`, fin)
  expect(await subir(otraVez, [norte, fin])).toEqual([true])
  // The seller may repeat the deletion, which changes nothing in the cloud any more, but not take
  // it back with null.
  expect(await subir((await comoLupita()).token, [norte, fin], [norte, { borrado_en: null }])).toEqual([
    true,
    false,
  ])
})

it('nobody says with the owner’s session where the owner is', async () => {
  // The page isn't told this number in the test; it is read from the cloud's store to build a row
  // that speaks of the owner.
  const [{ id: duena }] = nube.nube.almacen.todas<{ id: string }>(
    "SELECT id FROM cuentas WHERE correo = 'ana@x.mx'",
  ) as [{ id: string }]
  const cambios = [{ tabla: 'ubicaciones_usuario', id: randomUUID(), campos: { id_cuenta: duena } }]
  const subir = async (token: string) =>
    (await pedir(token, 'POST', '/v1/sync/subir', { cambios })).datos.resultados[0].estado
  // The same row three times: refused from the seller, who works over the owner's session,
  // accepted from the owner, and refused from the cashier, whose account is another one.
  expect(await subir((await comoLupita()).token)).toBe('rechazado')
  expect(await subir(await comoDuena())).toBe('aceptado')
  expect(await subir((await entrar('cris@x.mx')).token)).toBe('rechazado')
})

it('nor does she get past the host by writing the row in another way than the program does', async () => {
  const id = randomUUID()
  const reglas = { permitir_precio_menor_catalogo: false }
  const token = await comoDuena()
  // Her word is false, so every row below, which says true, contradicts it.
  await acceso.avalar('ventas', reglas)
  expect(await subirAjustes(token, [id, { clave: 'ventas', ...reglas }])).toEqual([true])
  const { token: prestado } = await comoLupita()
  // Watches what leaves the host, starting only now, so that the upload made above isn't counted.
  const llegan = vi.spyOn(equipo.http, 'pedir')
  const suya = { permitir_precio_menor_catalogo: true }
  // Each row hides the table, the number or the fields in a form that a lenient reader might still
  // accept: a list around a text, a space or a capital, a number without dashes or in braces,
  // fields as JSON text or beside their place.
  const filas: Record<string, unknown>[] = [
    { tabla: ['configuracion'], id, campos: suya },
    { tabla: ' Configuracion', id, campos: suya },
    { tabla: 'configuracion', id: [id], campos: suya },
    { tabla: 'configuracion', id: id.toUpperCase(), campos: suya },
    { tabla: 'configuracion', id: id.replaceAll('-', ''), campos: suya },
    { tabla: 'configuracion', id: `{${id}}`, campos: suya },
    { tabla: 'configuracion', id, campos: JSON.stringify(suya) },
    { tabla: 'configuracion', id, campos: [suya] },
    { tabla: 'configuracion', id, campos: {}, ...suya },
    { tabla: 'configuracion', id, campos: { valor: suya } },
  ]
  // One row to an upload, so that no row is judged by its neighbours.
  for (const fila of filas) await pedir(prestado, 'POST', '/v1/sync/subir', { cambios: [fila] })
  const subidas = llegan.mock.calls.filter(([{ url }]) => url.endsWith('/sync/subir'))
  // All ten uploads do go out. Without this count the next check would also hold if nothing had
  // been sent at all.
  expect(subidas).toHaveLength(filas.length)
  const enviado = subidas.map(([{ cuerpo }]) => JSON.stringify(cuerpo))
  // The setting's name appears in none of the bodies, so the rows were taken out or emptied before
  // the cloud could read them in its own way.
  expect(enviado.join()).not.toContain('precio_menor')
})

it('no record of a seller turns into a setting with what it held before', async () => {
  // Three rows: a note with a key of its own, one without any key, and one that is made and
  // changed within a single upload.
  const [nota, suelta, junta] = [randomUUID(), randomUUID(), randomUUID()]
  const codigos = { telefono: '3312345678', correo: '' }
  await comoDuena()
  await acceso.avalar('autorizaciones', codigos)
  const { token } = await comoLupita()
  const suyo = { correo: 'lupita@x.mx' }
  // Both are harmless as they stand, and so the cloud now holds her address in each of them.
  expect(await subirAjustes(token, [nota, { clave: `nota.${nota}`, ...suyo }], [suelta, suyo])).toEqual([
    true,
    true,
  ])
  // Taken alone, this says just what the owner vouched for. But the cloud adds fields to those a
  // row has, so her address would become part of the setting.
  const vuelta = { clave: 'autorizaciones', telefono: codigos.telefono }
  // The third row passes and the fourth fails: what came earlier in the same upload counts just
  // like what the cloud held before.
  const pasan = await subirAjustes(token, [nota, vuelta], [suelta, vuelta], [junta, suyo], [junta, vuelta])
  expect(pasan).toEqual([false, false, true, false])
  // Hers goes up with whoever works here.
  expect(await subirAjustes(token, [randomUUID(), { clave: 'autorizaciones', ...codigos }])).toEqual([true])
})

it('the code by which the owner agrees reaches his telephone, and nobody’s console', async () => {
  const campos = { clave: 'autorizaciones', telefono: '3312345678' }
  // The telephone is known from the cloud only; nobody has told it to this till.
  subirFilas(nube.nube.almacen, negocio, 'dueno', [{ tabla: 'configuracion', id: randomUUID(), campos }])
  const { token } = await comoLupita()
  // What the page holds in place of the code: it can send it and ask about it, but not read the
  // code from it.
  const vale = await acceso.nuevoCodigo()
  // The page names another telephone and puts its token into the text as well, to see what becomes
  // of both on the way.
  const pedido = { codigo: vale, lineas: ['Cancelar', 'V-12', `Código *_${vale}_*`], telefono: '5511112222' }
  expect((await pedir(token, 'POST', '/v1/avisos/autorizacion', pedido)).estado).toBe(200)
  // The message as the cloud received it: it goes to the owner's telephone, not to the one in the
  // request, and the token in the text has given way to four digits.
  const { para, codigo, asunto } = nube.nube.buzon.at(-1)!
  expect([para, /^\d{4}$/.test(codigo), asunto.includes(codigo)]).toEqual(['3312345678', true, true])
  expect(vale).not.toContain(codigo)
  // What was sent before can be read by the owner alone; elsewhere what stands for the code says nothing.
  expect((await pedir(token, 'GET', '/v1/avisos/historial')).estado).toBe(403)
  // The wrong code must surely differ from the right one: if that is 1000, 1001 is tried. The next
  // line shows that one wrong attempt doesn't use up the token.
  expect(await acceso.probarCodigo(vale, codigo === '1000' ? '1001' : '1000')).toBe('mal')
  expect(await acceso.probarCodigo(vale, codigo)).toBe('bien')
})

it('an account comes in under its own address only', async () => {
  await acceso.cerrar()
  // The password is the cashier's and the address claimed in the second step is the owner's. The
  // account that comes back goes by the password.
  const { cuenta } = await pedirSesion('cris@x.mx', negocio, { correo: 'ana@x.mx' })
  expect(cuenta).toMatchObject({ correo: 'cris@x.mx', rol: 'VENDEDOR' })
  // A token that the host never got from the login server leads nowhere, whatever name comes with
  // it.
  const ajena = { token_eleccion: 'inventado', id_tenant: negocio }
  await expect(acceso.pedirSesion('/v1/sesion/negocio', ajena, 'Ana')).rejects.toThrow('Vuelve a escribir')
})

it('a manager who was sent away gives nobody a PIN any more, though his page keeps that from the till', async () => {
  // Raises the cashier to manager, whose role allows her to add sellers.
  agregarPersona(nube.nube, negocio, cajera, 'encargado')
  await entrar('cris@x.mx')
  expect((await acceso.agregarVendedor('eva', '1111', negocio)).usuario).toBe('eva')
  // Both her place in the shop and her sessions go, directly in the cloud's store, and the page
  // hears nothing of it.
  nube.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ? AND id_negocio = ?', cajera, negocio)
  nube.nube.almacen.hacer('DELETE FROM sesiones WHERE id_cuenta = ?', cajera)
  // The same kind of call that worked a moment ago is now refused, though nobody has left or
  // entered at this till in between.
  await expect(acceso.agregarVendedor('rosa', '1111', negocio)).rejects.toThrow('Solo quien administra')
})

it('a cashier has the rights that the cloud knows of, whatever her page says', async () => {
  await entrar('cris@x.mx')
  // What the page passes in is only a claim: she gets back an empty list, and the call after it is
  // still refused.
  expect(await acceso.renovarPermisos('acc.usuarios.admin')).toBe('')
  await expect(acceso.agregarVendedor('eva', '1111', negocio)).rejects.toThrow('Solo quien administra')
  // Gives her a PIN at this till, so that she can come back after the owner without her password.
  await acceso.cambiarPin('1357', '')
  // Her owner lets her, at this very till.
  await acceso.entrarConPin(negocio, 'administrador', '2468', {})
  const permisos = ['acc.usuarios.admin', 'pag.ventas.crear']
  // Vouching is enough for this till: no row has gone up to the cloud when she enters again.
  await acceso.avalar(`permisos_empleado.${cajera}`, { id_empleado: cajera, permisos })
  await acceso.entrarConPin(negocio, 'cris@x.mx', '1357', {})
  expect((await acceso.agregarVendedor('eva', '1111', negocio)).usuario).toBe('eva')
  // On another device she takes that back: it is gone here, too, whether his page wants to know it or not.
  const campos = { clave: `permisos_empleado.${cajera}`, id_empleado: cajera, permisos: ['pag.ventas.crear'] }
  // The cloud now has a shorter list than the till. The page never asks for a renewal, and still
  // the next attempt is refused.
  subirFilas(nube.nube.almacen, negocio, 'dueno', [{ tabla: 'configuracion', id: randomUUID(), campos }])
  await expect(acceso.agregarVendedor('rosa', '1111', negocio)).rejects.toThrow('Solo quien administra')
  // Without the cloud rights only become fewer.
  nube.fallar({ respuesta: 'cortada' })
  // With the connection cut, a right that she has stays, and asking for the one taken back yields
  // only what she was left with.
  expect(await acceso.renovarPermisos('pag.ventas.crear')).toBe('pag.ventas.crear')
  expect(await acceso.renovarPermisos('acc.usuarios.admin')).toBe('pag.ventas.crear')
})
