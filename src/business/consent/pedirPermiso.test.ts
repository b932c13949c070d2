/*
 * Runs `pedirPermiso` against a cloud server started for each test, with no dialog drawn:
 * `responder` takes the entry on top of the navigator and closes it with the answer that a person
 * would have given. `entrar` sets up who is signed in and where codes go, so it comes before any
 * question. The name of the dialog that was opened shows which way was taken, and the permission's
 * `via` and `constancia` show what would be recorded.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { subir } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { agregarVendedorLocal, guardarPoliticaUsuarioLocal } from '#data/session/UsuariosLocales'
import { entrarDePrueba } from '#data/sync/pruebas'
import { navegador } from '#nav/routes/navegador'
import { buscar, registrar } from '#registry'
import { CodigoEnviado } from './CodigoEnviado'
import { fijarDestinoCodigos } from './destinoCodigos'
import { FACULTADES } from './facultades'
import { pedirPermiso } from './pedirPermiso'

const DUENO = '3312345678'
const solicitud = { titulo: 'Cancelar venta', lineas: ['V-12'] }
let servidor: ServidorNube
/**
 * What the device believes about the destination. The server has a row of its own, so a test that
 * changes the destination must change both.
 */
let destino: Record<string, string> | undefined
let idConfiguracion: string
/** What the notice that was open said. */
let dicho: unknown

/** Ana works with an account of her own in Beto's shop, unless it is hers. */
async function entrar({ duena = false, conDestino = true } = {}) {
  const datos = { contrasena: 'secreta123', negocio: 'Abarrotes' }
  const { cuenta, negocio } = crearCuenta(servidor.nube, { ...datos, correo: 'ana@x.mx' })
  if (!duena) {
    const deBeto = crearCuenta(servidor.nube, { ...datos, correo: 'beto@x.mx' }).negocio
    // Her account came with a shop of her own; without this row she belongs to Beto's alone.
    servidor.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
    agregarPersona(servidor.nube, deBeto, cuenta, 'cajero')
    destino = conDestino ? { telefono: DUENO } : undefined
    const campos = { clave: 'autorizaciones', telefono: DUENO }
    idConfiguracion = nuevoUuid()
    if (conDestino)
      subir(servidor.nube.almacen, deBeto, 'dueno', [{ tabla: 'configuracion', id: idConfiguracion, campos }])
  }
  await entrarDePrueba(servidor.url)
  // `valorDe` reads `destino` at each call, so a test can still change it after signing in.
  registrar('ConfiguracionNegocio', { carga: Promise.resolve(), valorDe: () => destino } as never)
  return negocio
}

beforeEach(async () => {
  servidor = new ServidorNube()
  await servidor.escuchar()
})
afterEach(() => servidor.cerrar())

/** The question that stands open now, answered. */
async function responder(respuesta: unknown): Promise<string> {
  // Polls until something other than a page is on top, since the dialog opens only after several
  // awaited steps.
  const entrada = await vi.waitUntil(() => navegador.tope && !navegador.tope.esPagina && navegador.tope)
  navegador.cerrarEntrada(entrada, respuesta)
  dicho = entrada.argumentos
  return entrada.nombre
}

/**
 * Both must run together: `pedirPermiso` stays pending until `responder` has closed its dialog.
 * Gives the permission first, then the name of the dialog.
 */
const pedir = (clave: string, respuesta: unknown) =>
  Promise.all([pedirPermiso(clave, solicitud), responder(respuesta)])

test('who has the right is asked nothing, and his name is what the record keeps', async () => {
  await entrar({ duena: true })
  const permiso = await pedirPermiso('acc.ventas.cancelar', solicitud)
  expect(permiso).toMatchObject({ via: 'derecho', constancia: 'Autorizó ana@x.mx' })
})

test('what a cashier with an account may not do goes to the owner, and no code to her screen', async () => {
  await entrar()
  const [permiso, pregunta] = await pedir('acc.ventas.cancelar', true)
  expect(pregunta).toBe('codigo-enviado')
  expect(permiso).toMatchObject({
    via: 'mensaje',
    constancia: 'ana@x.mx, autorizado con código enviado a •••5678',
  })
  expect((await pedir('acc.ventas.cancelar', false))[0]).toBeUndefined()
  // Nor for what she may ask for at all, until her owner lets her.
  expect((await pedir(FACULTADES.creditoEspecial.clave, false))[1]).toBe('codigo-enviado')
})

test('the code itself is known to the owner’s telephone only, and to nobody who tries', async () => {
  await entrar()
  const codigo = (await CodigoEnviado.preparar())!
  expect(await codigo.enviar(['Cancelar venta', 'V-12'])).toMatchObject({ bien: true })
  const carta = servidor.nube.buzon.at(-1)!
  expect(carta.para).toBe(DUENO)
  expect(carta.asunto).toContain('V-12')
  // A guess that is surely wrong, even when the code drawn happens to be 1000.
  const otro = carta.codigo === '1000' ? '1001' : '1000'
  // The calls run in this order, so one wrong try doesn't yet spoil the right code.
  expect([await codigo.probar(otro), await codigo.probar(carta.codigo)]).toEqual(['mal', 'bien'])
  // With the one above that makes five wrong tries, after which even the right code is answered
  // with "agotado".
  for (let i = 0; i < 4; i++) await codigo.probar(otro)
  expect(await codigo.probar(carta.codigo)).toBe('agotado')
})

test('nobody has the codes sent to himself', async () => {
  await entrar()
  // Refused before anything is written: a cashier lacks `acc.usuarios.admin`. The function is
  // async, so its error arrives as a rejection.
  const aSiMisma = fijarDestinoCodigos({ telefono: '5511112222', correo: '', canal: 'whatsapp' })
  await expect(aSiMisma).rejects.toThrow('quien administra')
})

test('who prefers mail gets the code there', async () => {
  await entrar()
  destino = { telefono: DUENO, correo: 'beto@x.mx', canal_preferido: 'correo' }
  const { almacen } = servidor.nube
  // The business of the open session is Beto's, where the row with the destination lies.
  const { id_negocio } = almacen.una<{ id_negocio: string }>('SELECT id_negocio FROM sesiones')!
  // The same id as in `entrar`, so that the row already there is changed and no second one
  // competes with it.
  subir(almacen, id_negocio, 'dueno', [
    { tabla: 'configuracion', id: idConfiguracion, campos: { clave: 'autorizaciones', ...destino } },
  ])
  const codigo = (await CodigoEnviado.preparar())!
  await codigo.enviar(['Cancelar venta', 'V-12'])
  // The telephone is still filled in, yet the whole outbox holds one message, to the mail address.
  expect([codigo.destino, servidor.nube.buzon.map(({ para }) => para)]).toEqual(['beto@x.mx', ['beto@x.mx']])
})

test.each([
  ['nobody to send it to', async () => {}, false],
  ['no internet', async () => servidor.fallar({ respuesta: 'cortada' }), true],
])('it stands on the screen where there is %s, and the record says so', async (_, cortar, conDestino) => {
  await entrar({ conDestino })
  // Only after signing in, which needs the server.
  await cortar()
  const pedido = pedirPermiso('acc.ventas.cancelar', solicitud)
  // With a destination the sent code is still offered first; "sinCamino" is the dialog's answer
  // that it found no way out. Nobody has a PIN here, so the code on the screen comes next.
  if (conDestino) await responder('sinCamino')
  expect(await responder(true)).toBe('autorizacion')
  expect((await pedido)?.constancia).toBe('ana@x.mx, autorizado con código local en pantalla')
})

test.each([
  [false, false, undefined],
  [true, false, 'autorizacion'],
  [true, true, 'codigo-enviado'],
])(
  'a seller with a PIN whose owner lets her ask: %s, by message: %s',
  async (puede, porMensaje, pregunta) => {
    await entrar()
    const { id, politica } = await agregarVendedorLocal('lupita', '1234')
    // The other faculties keep their values; only the one under test changes. `facultadActual`
    // reads the stored policy anew at each question.
    await guardarPoliticaUsuarioLocal(id, { ...politica, precioBajoCatalogo: { puede, porMensaje } })
    await buscar('ServicioSesion').entrarConPin('lupita', '1234')
    const [permiso, abierta] = await pedir(FACULTADES.precioBajoCatalogo.clave, true)
    expect(abierta).toBe(pregunta ?? 'aviso')
    // Refused outright, she still reads what was refused.
    if (!pregunta) expect(dicho).toContain('V-12')
    // Undefined for the refused seller; otherwise [true, false] must give "pantalla" and [true,
    // true] "mensaje".
    expect(permiso?.via).toBe(pregunta && (porMensaje ? 'mensaje' : 'pantalla'))
  },
)

test('a cashier with an account who may not even ask reads where her owner lets her', async () => {
  await entrar()
  // Without any key of the three faculties, `politicaDesdeClaves` lets her ask for none of them.
  buscar('RolActual').fijarPermisos('VENDEDOR', ['pag.ventas.crear'])
  const [permiso, abierta] = await pedir(FACULTADES.creditoEspecial.clave, true)
  expect([permiso, abierta]).toEqual([undefined, 'aviso'])
  expect(dicho).toContain('Usuarios → Permisos')
})

test('where the owner has a PIN on this till, a seller can’t read out a code to herself', async () => {
  await entrar({ duena: true })
  // While Ana is still signed in, so that the PIN becomes hers; the seller enters afterwards.
  await buscar('ServicioSesion').cambiarPin('4321')
  await agregarVendedorLocal('lupita', '1234')
  await buscar('ServicioSesion').entrarConPin('lupita', '1234')
  // `entrar` leaves this as it was for an owner, so a destination from an earlier test would bring
  // up the sent code first.
  destino = undefined
  // The PIN dialog answers with the name of whoever agreed, not with true; undefined, as below,
  // means that it was closed.
  const [permiso, pregunta] = await pedir('acc.ventas.cancelar', 'Ana')
  expect([pregunta, permiso?.constancia]).toEqual(['pin-autoriza', 'lupita, autorizado con el PIN de Ana'])
  expect((await pedir('acc.ventas.cancelar', undefined))[0]).toBeUndefined()
})
