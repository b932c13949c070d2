/*
 * Runs real shops against a cloud inside the test process and checks signing in, PINs, roles,
 * permissions and what travels between devices. Each test gets a fresh cloud with Ana's account in
 * it, and asks `equipo` for as many devices as it needs. The pages are driven as a user would,
 * while the cloud is also read and changed directly through `nube.nube`, to end sessions, add
 * people or read letters. Shops are collected in `tiendas` and deleted after each test, before the
 * cloud closes.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrar, entrarSinPin, nuevoEquipo } from './equipo'
import type { Tienda } from './Tienda'
import { ir, venderSuelto } from './vender'

const FOTOS = process.env.FOTOS
/**
 * Compares the hash alone, so it holds whatever address the shop listens on, and it keeps trying
 * until the page gets there or the time runs out.
 */
const enRuta = (page: Page, ruta: string) => expect(page).toHaveURL(url => url.hash === `#${ruta}`)
const foto = async (page: Page, nombre: string) => {
  // Without FOTOS it returns before the wait, so an ordinary run loses no time here. With it, a
  // name used twice overwrites the earlier picture.
  if (!FOTOS) return
  await page.waitForTimeout(800)
  await page.screenshot({ path: `${FOTOS}/${nombre}.png` })
}

// Several programs on one machine, and a cloud beside them.
test.slow()

/**
 * Read anew at every use, because each test has its own cloud and one test puts another in its
 * place halfway. A copy kept from before would point at a closed server.
 */
let nube: ServidorNube
const tiendas: Tienda[] = []

test.beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  // The account has to exist before a page tries to sign in with it. Its address and password are
  // the ones that the tests below type.
  crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Abarrotes Ana',
    nombre: 'Ana Ruiz',
  })
})
test.afterEach(async () => {
  // `splice(0)` empties the list while handing over its shops, so the next test doesn't delete
  // them a second time.
  for (const tienda of tiendas.splice(0)) await tienda.borrar()
  await nube.cerrar()
})

async function equipo(browser: Browser) {
  const nuevo = await nuevoEquipo(browser, nube.url)
  // Noted here and not in the tests, so that a test which fails halfway still has its shops
  // deleted.
  tiendas.push(nuevo.tienda)
  return nuevo
}

test('an owner signs in, and the till opens with his PIN without internet', async ({ browser }) => {
  const { page, tienda, teclado } = await equipo(browser)
  await entrar(page, 'ana@x.mx', 'secreta123')
  await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill('2468')
  await teclado.pulsar('Enter')
  await teclado.escribir('2468')
  await foto(page, 'pin')
  await teclado.pulsar('Enter')
  await enRuta(page, '/')
  await foto(page, 'inicio')
  await teclado.pulsar('Control+Shift+L')
  await enRuta(page, '/auth-usuarios')
  await foto(page, 'bloqueo')
  // From here on the PIN must be checked by the shop itself, which has also been restarted and
  // can't lean on what it held in memory. `afterEach` closes this same cloud once more, so closing
  // has to bear being called twice.
  await nube.cerrar()
  await tienda.reiniciar()
  await page.goto(tienda.direccion)
  await enRuta(page, '/auth-usuarios')
  // A locked till must not be entered by typing an address: each of these routes has to end at the
  // lock page.
  for (const ruta of ['/historial-ventas', '/listar-articulos', '/perfil', '/asistente-inicial']) {
    await ir(page, ruta)
    await enRuta(page, '/auth-usuarios')
  }
  await page.getByRole('textbox', { name: 'PIN' }).fill('1111')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Usuario o PIN incorrectos')).toBeVisible()
  // `fill` replaces the wrong 1111. Typing would have added to whatever the field still held.
  await page.getByRole('textbox', { name: 'PIN' }).fill('2468')
  await teclado.pulsar('Enter')
  await enRuta(page, '/')
})

test('the owner forgets his PIN, and his half-made sale outlives the end of his session', async ({
  browser,
}) => {
  const { page, teclado } = await equipo(browser)
  // Used for the first PIN and for its replacement. Both fields get the same digits, and arriving
  // at the start page shows that the PIN was taken.
  const elegirPin = async (pin: string) => {
    await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill(pin)
    await page.getByRole('textbox', { name: 'Confirmar PIN' }).fill(pin)
    await teclado.pulsar('Enter')
    await enRuta(page, '/')
  }
  await entrar(page, 'ana@x.mx', 'secreta123')
  await elegirPin('2468')
  // F6 on the lock page leads to signing in with the account, with the address already filled in.
  // The password then stands in for the forgotten PIN and lets him choose another.
  await teclado.pulsar('Control+Shift+L', 'F6')
  await expect(page.getByLabel('Correo electrónico')).toHaveValue('ana@x.mx')
  await page.getByRole('textbox', { name: 'Contraseña' }).fill('secreta123')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Elige otro PIN')).toBeVisible()
  await elegirPin('1357')

  await venderSuelto(page, teclado, 'Tornillos sueltos', '35')
  // Ends the sessions in the cloud's own store, without touching the page. The page has to find
  // out by itself and go to the lock, which is what the next line waits for.
  for (const { familia } of nube.nube.almacen.todas<{ familia: string }>('SELECT familia FROM sesiones'))
    nube.nube.cerrarSesion(familia)
  await enRuta(page, '/auth-usuarios')
  // The newer PIN still opens the till although the cloud has ended the session, and the unpaid
  // line must be on the ticket as it was left.
  await page.getByRole('textbox', { name: 'PIN' }).fill('1357')
  await teclado.pulsar('Enter')
  await enRuta(page, '/')
  await ir(page, '/crear-venta')
  await expect(page.getByText('TORNILLOS SUELTOS')).toBeVisible()

  // What was sold since waits for his account, and the way there isn't his PIN again.
  await ir(page, '/sincronizacion')
  await expect(page.getByText('La cuenta está cerrada en este equipo')).toBeVisible()
  await page.getByRole('button', { name: 'Iniciar sesión' }).click()
  await expect(page.getByLabel('Correo electrónico')).toHaveValue('ana@x.mx')
})

test('owner and cashier take turns at one till, and her discount wants a code that only the owner gets', async ({
  browser,
}) => {
  const { page, teclado } = await equipo(browser)
  const pin = page.getByRole('textbox', { name: 'PIN' })
  await entrar(page, 'ana@x.mx', 'secreta123')
  await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill('2468')
  await page.getByRole('textbox', { name: 'Confirmar PIN' }).fill('2468')
  await teclado.pulsar('Enter')
  await enRuta(page, '/')
  await ir(page, '/administracion-usuarios')
  await page.getByRole('button', { name: 'Códigos' }).click()
  await foto(page, 'destino-codigos')
  await page.getByLabel('Correo').fill('ana@x.mx')
  await page.getByLabel('Canal preferido').click()
  await page.getByRole('option', { name: 'Correo', exact: true }).click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Destino de códigos guardado')).toBeVisible()
  // Counts the cloud's rows that mention the authorisations. Polling until there is one makes sure
  // the address for codes has left the till before the cashier's discount needs it.
  const enNube = () =>
    nube.nube.almacen.todas("SELECT 1 FROM filas WHERE json LIKE '%autorizaciones%'").length
  await expect.poll(enNube).toBe(1)
  await page.getByRole('button', { name: 'Nuevo usuario' }).first().click()
  await page.getByLabel('Nombre completo').fill('Cris López')
  await page.getByLabel('Correo electrónico').fill('cris@x.mx')
  await page.getByLabel('PIN de caja').fill('1357')
  await page.getByLabel('Contraseña (opcional').fill('cajera12345')
  await teclado.pulsar('F2')
  await page.getByText('Cris López').first().waitFor()
  // Nobody leaves the till while it still saves her.
  await expect(page.getByRole('dialog')).toBeHidden()

  // Locks the till, then F2 signs in somebody who has never used this device. That is why she goes
  // through address and password first and is asked for her PIN afterwards.
  await teclado.pulsar('Control+Shift+L', 'F2')
  await page.getByLabel('Correo electrónico').fill('cris@x.mx')
  await page.getByLabel('Contraseña').fill('cajera12345')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Escribe tu PIN')).toBeVisible()
  await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill('1357')
  await teclado.pulsar('Enter')
  await enRuta(page, '/')
  await page.getByRole('checkbox', { name: 'Acepto los términos' }).check()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Documentos aceptados')).toBeVisible()

  await venderSuelto(page, teclado, 'Tornillos sueltos', '35')
  await teclado.ir('Descuento')
  // This discount is more than she may give alone, so F2 opens the authorisation instead of the
  // payment. The payment dialog appears only after the code is accepted.
  await teclado.escribir('30')
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'Descuento · autorización' })).toBeVisible()
  await foto(page, 'codigo-sin-enviar')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Código enviado. Pídeselo')).toBeVisible()
  await foto(page, 'codigo-enviado')
  // The newest letter in the cloud's mailbox is the one just sent. It must be addressed to the
  // owner, and its code must appear zero times on the cashier's page, or she could authorise
  // herself.
  const carta = nube.nube.buzon.at(-1)!
  expect([carta.para, await page.getByText(carta.codigo).count()]).toEqual(['ana@x.mx', 0])
  await teclado.escribir(carta.codigo)
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  // Leaves the payment without charging, so the ticket stays open and can be looked for when she
  // returns at the end.
  await teclado.pulsar('Escape')

  await teclado.pulsar('Control+Shift+L')
  await expect(page.getByText('Cris López')).toBeVisible()
  await foto(page, 'bloqueo-cajera')
  // The lock offers whoever was there last, and F7 changes to the other person. It goes from Cris
  // to Ana here, and from Ana back to Cris further down.
  await teclado.pulsar('F7')
  await expect(page.getByText('Ana Ruiz')).toBeVisible()
  await pin.fill('2468')
  await teclado.pulsar('Enter')
  // Each person comes back to her own place: Ana to the page of users she had left, Cris to the
  // ticket with the screws.
  await enRuta(page, '/administracion-usuarios')
  await teclado.pulsar('Control+Shift+L', 'F7')
  // What is filled in comes before keys that still wait for the page.
  await expect(page.getByText('Cris López')).toBeVisible()
  await pin.fill('1357')
  await teclado.pulsar('Enter')
  await expect(page.getByText('TORNILLOS SUELTOS')).toBeVisible({ timeout: 20_000 })
})

test('the pages of people, devices and oneself', async ({ browser }) => {
  const { page } = await equipo(browser)
  await ir(page, '/perfil')
  await foto(page, 'perfil-local')
  await ir(page, '/administracion-usuarios')
  await foto(page, 'usuarios-local')
  await entrar(page, 'ana@x.mx', 'secreta123')
  await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill('2468')
  await page.getByRole('textbox', { name: 'Confirmar PIN' }).fill('2468')
  await page.keyboard.press('Enter')
  await enRuta(page, '/')
  for (const ruta of ['/perfil', '/administracion-usuarios', '/sesiones-dispositivos']) {
    // The route without its slash names the picture, so '/perfil' is saved as perfil.png.
    await ir(page, ruta)
    await foto(page, ruta.slice(1))
  }
  await ir(page, '/administracion-usuarios')
  await page.getByRole('button', { name: 'Nuevo usuario' }).first().click()
  await page.getByLabel('Nombre completo').fill('Cris López')
  await page.getByLabel('Correo electrónico').fill('cris@x.mx')
  await page.getByLabel('PIN de caja').fill('1357')
  await page.getByLabel('Contraseña (opcional').fill('cajera12345')
  await foto(page, 'empleado')
  await page.keyboard.press('F2')
  await page.getByText('Cris López').first().waitFor()
  await foto(page, 'empleados')
  await page.getByRole('button', { name: 'Opciones de Cris López' }).click()
  await page.getByRole('menuitem', { name: 'Permisos' }).click()
  await foto(page, 'permisos')
})

test('what the owner takes away on one device is gone on the other, and a dropped employee is out', async ({
  browser,
}) => {
  const [duena, cajera] = [await equipo(browser), await equipo(browser)]
  await entrarSinPin(duena.page, 'ana@x.mx', 'secreta123')
  const { almacen } = nube.nube
  // Read while the owner is the only one signed in, so the one session found carries the id of her
  // business.
  const { id_negocio } = almacen.una<{ id_negocio: string }>('SELECT id_negocio FROM sesiones')!
  const { cuenta } = crearCuenta(nube.nube, {
    correo: 'cris@x.mx',
    contrasena: 'cajera12345',
    negocio: 'La suya',
    nombre: 'Cris',
  })
  // `crearCuenta` also gives Cris a business of her own. Her place in it is removed before she
  // joins Ana's as a cashier, so that signing in leads to Ana's shop and to no other.
  almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
  agregarPersona(nube.nube, id_negocio, cuenta, 'cajero')
  await entrarSinPin(cajera.page, 'cris@x.mx', 'cajera12345')
  // The account goes with its business, which isn't hers.
  await ir(cajera.page, '/perfil')
  await expect(cajera.page.getByRole('button', { name: 'Salir de la cuenta' })).toBeVisible()
  await expect(cajera.page.getByRole('button', { name: 'Eliminar mi cuenta' })).toBeHidden()
  // Shows that labels are open to her beforehand. Without this, being sent to the start page later
  // would prove nothing about the permission taken away.
  await ir(cajera.page, '/etiquetas')
  await enRuta(cajera.page, '/etiquetas')

  await ir(duena.page, '/administracion-usuarios')
  await duena.page.getByRole('button', { name: 'Opciones de Cris' }).click()
  await duena.page.getByRole('menuitem', { name: 'Permisos' }).click()
  await duena.page.getByRole('checkbox', { name: 'Todo el módulo Artículos' }).uncheck()
  await duena.page.getByRole('button', { name: 'Guardar', exact: true }).click()
  // Nobody touches the cashier's page in between: the change made on the owner's device has to
  // reach it through the cloud and move it off the labels.
  await enRuta(cajera.page, '/')
  await expect(cajera.page.getByText('El dueño cambió tus permisos')).toBeVisible()

  await duena.page.getByRole('button', { name: 'Opciones de Cris' }).click()
  await duena.page.getByRole('menuitem', { name: 'Dar de baja' }).click()
  await duena.page.getByRole('button', { name: 'Dar de baja', exact: true }).click()
  await enRuta(cajera.page, '/auth-usuarios')
  // Being sent out once isn't enough. A route she could open before must now lead back to the lock
  // as well.
  await ir(cajera.page, '/listar-articulos')
  await enRuta(cajera.page, '/auth-usuarios')
  await expect(cajera.page.getByText('La sesión de este equipo terminó')).toBeVisible()
})

test('one registers, confirms his address, comes in with Google, chooses a business and leaves for good', async ({
  browser,
}) => {
  // Replaces the cloud from `beforeEach` with one that wants addresses confirmed, and which
  // therefore knows nothing of Ana. It must be listening before `equipo` runs, since the device is
  // given its address at the start.
  await nube.cerrar()
  nube = new ServidorNube({ confirmarCorreo: true })
  await nube.escuchar()
  const { page, teclado } = await equipo(browser)
  // A function, because the newest letter changes: first it is the one with the confirmation, and
  // at the end the one with the code for deleting the account.
  const buzon = () => nube.nube.buzon.at(-1)!
  await ir(page, '/auth-usuarios')
  // On a small phone the last way in is still within reach of a thumb.
  await page.setViewportSize({ width: 360, height: 640 })
  const conGoogle = page.getByRole('button', { name: 'Entrar o registrarme con Google' })
  await conGoogle.waitFor()
  // The wheel scrolls what lies under the pointer, so the pointer is put over the page first. A
  // ratio of 1 wants the whole button in view and not just its edge.
  await page.mouse.move(180, 400)
  await page.mouse.wheel(0, 900)
  await expect(conGoogle).toBeInViewport({ ratio: 1 })
  await page.setViewportSize({ width: 1280, height: 800 })
  await page.getByLabel('Correo electrónico').fill('eva@x.mx')
  await teclado.pulsar('F3')
  await page.getByLabel('Tu nombre').fill('Eva Soto')
  await page.getByLabel('Nombre del negocio').fill('Dulces Eva')
  await page.getByLabel('Contraseña de la cuenta').fill('secreta12345')
  await page.getByLabel('Confirmar contraseña').fill('secreta12345')
  await page.getByRole('checkbox', { name: 'Acepto los términos' }).check()
  await foto(page, 'registro')
  await teclado.pulsar('F2')
  await expect(page.getByText('Te enviamos una liga a eva@x.mx.')).toBeVisible()
  await foto(page, 'correo-pendiente')
  // In this letter `codigo` is a path on the cloud, so joined to its address it makes the link,
  // and fetching it does what a click in the mail would do.
  await fetch(nube.url + buzon().codigo)
  await teclado.pulsar('Enter')

  // A second business, where Eva is a manager, gives her something to choose between after signing
  // in. It comes after the registration because her account must exist before its id can be read.
  const otra = crearCuenta(nube.nube, {
    correo: 'socio@x.mx',
    contrasena: 'secreta12345',
    negocio: 'Tacos Eva',
    nombre: 'Socio',
  })
  const { id } = nube.nube.almacen.una<{ id: string }>("SELECT id FROM cuentas WHERE correo = 'eva@x.mx'")!
  agregarPersona(nube.nube, otra.negocio, id, 'encargado')

  // The wait is set up before the click and awaited after it. Begun only afterwards, it could miss
  // a window that opens at once.
  const abierta = page.waitForEvent('popup')
  const tecla = page.getByRole('button', { name: 'F5 Google' })
  await expect(tecla).toBeVisible()
  await conGoogle.click()
  const google = await abierta
  // While the Google window is open, the button for its key is gone from the page underneath.
  await expect(tecla).toBeHidden()
  await google.getByLabel('Correo').fill('eva@x.mx')
  await foto(google, 'google')
  await google.getByRole('button').first().click()
  await foto(page, 'elegir')
  await page.getByText('Dulces Eva').click()
  await page.getByRole('button', { name: 'Más tarde', exact: true }).click()
  await enRuta(page, '/')
  await expect(page.getByRole('heading', { name: 'Dulces Eva' })).toBeVisible()
  await foto(page, 'inicio-eva')

  await ir(page, '/perfil')
  await page.getByRole('button', { name: 'Eliminar mi cuenta' }).click()
  await page.getByLabel('Mi contraseña').fill('secreta12345')
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Código')).toBeVisible()
  await page.getByLabel('Código').fill(buzon().codigo)
  await foto(page, 'eliminar')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Borraremos tu negocio en la nube')).toBeVisible()
})

test('what one till adds and sells is on the other’s list a moment later', async ({ browser }) => {
  test.slow()
  const [una, otra] = [await equipo(browser), await equipo(browser)]
  for (const { page } of [una, otra]) await entrarSinPin(page, 'ana@x.mx', 'secreta123')
  // This page is left on the list and not touched again, so both figures have to arrive there by
  // themselves.
  await ir(otra.page, '/listar-articulos')

  const { page, teclado } = una
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
  await teclado.pulsar('F4')
  await expect(page.getByRole('dialog', { name: 'Agregar artículo' })).toBeVisible()
  for (const [campo, valor] of [
    ['Nombre', 'Café de olla'],
    ['Precio con IVA', '20'],
    ['Existencia', '24'],
  ] as const) {
    await teclado.ir(campo)
    await teclado.escribir(valor)
  }
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Looks for the name followed within 120 characters, line breaks included, by the number as a
  // whole word: 24 matches "24" but not "240". It asks again for up to 30 seconds, the time the
  // news may take between devices.
  const hay = (cuantos: number) =>
    expect
      .poll(() => otra.page.locator('body').innerText(), { timeout: 30_000 })
      .toMatch(new RegExp(`café de olla[^]{0,120}\\b${cuantos}\\b`, 'i'))
  await hay(24)

  // The article just added is already on the ticket, so F2 can charge it at once. One piece sold
  // leaves 24 - 1 = 23.
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
  await hay(23)
})
