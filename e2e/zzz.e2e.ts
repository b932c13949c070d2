/*
 * Photographs what happens to accounts and sessions at a till: a forgotten PIN, a session closed
 * from the cloud, and the pages a cashier gets to see. Each test has a fresh cloud with one shop
 * in it, and equipo() starts a till against that cloud. Much of the outcome goes to pictures and
 * the console for someone to look at, with expectations mainly where the next step depends on
 * them.
 */
import { type Browser, expect, type Page, test } from '@playwright/test'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { prepararDatos } from './prueba'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'

const ir = (page: Page, ruta: string) => page.evaluate(hash => location.assign(hash), `#${ruta}`)
const enRuta = (page: Page, ruta: string) => expect(page).toHaveURL(url => url.hash === `#${ruta}`)
/**
 * The pause lets animations and late data settle before the picture is taken.
 */
const foto = async (page: Page, nombre: string) => {
  await page.waitForTimeout(700)
  await page.screenshot({ path: `/tmp/cuenta/fotos/${nombre}.png` })
}
test.setTimeout(180_000)
let nube: ServidorNube
let ana: { cuenta: string; negocio: string }
const tiendas: Tienda[] = []
test.beforeEach(async () => {
  nube = new ServidorNube({ segundosAcceso: 900 })
  await nube.escuchar()
  ana = crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana', nombre: 'Ana Ruiz' })
})
test.afterEach(async () => {
  // splice(0) hands over the list and empties it in one go, so the next test doesn't delete these
  // tills again. They go before the cloud they are connected to.
  for (const tienda of tiendas.splice(0)) await tienda.borrar()
  await nube.cerrar()
})
async function equipo(browser: Browser, ancho = 1280, alto = 800, oscuro = false) {
  const tienda = new Tienda()
  // Noted before it is started: if anything below fails, the cleanup after the test still finds
  // it. The data folder is prepared ahead of the start, and the page is handed back only once its
  // first place is visible.
  tiendas.push(tienda)
  await prepararDatos(tienda.carpeta)
  await tienda.iniciar('--nube', nube.url)
  const page = await (await browser.newContext({ locale: 'es-MX', viewport: { width: ancho, height: alto }, colorScheme: oscuro ? 'dark' : 'light' })).newPage()
  page.on('pageerror', e => console.log('PAGEERROR', e.stack))
  await page.goto(tienda.direccion)
  await page.locator('[data-lugar]').first().waitFor()
  return { tienda, page, teclado: new Teclado(page) }
}
async function entrar(page: Page, correo: string, contrasena: string) {
  await ir(page, '/auth-usuarios')
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.getByRole('textbox', { name: 'Contraseña' }).fill(contrasena)
  await page.keyboard.press('Enter')
}
/**
 * The same PIN goes into both fields, as it has to be confirmed. It serves the first PIN as well
 * as its replacement.
 */
async function conPin(page: Page, pin: string) {
  await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill(pin)
  await page.getByRole('textbox', { name: 'Confirmar PIN' }).fill(pin)
  await page.keyboard.press('Enter')
}
/**
 * Runs of line breaks become one separator and the text is cut at 900 characters, which keeps a
 * whole page on one short console line.
 */
const texto = async (page: Page) => (await page.locator('body').innerText()).replace(/\n+/g, ' | ').slice(0, 900)

test('olvido', async ({ browser }) => {
  const { page, teclado } = await equipo(browser, 390, 780)
  await entrar(page, 'ana@x.mx', 'secreta123')
  await conPin(page, '2468')
  await enRuta(page, '/')
  // Locks the till: the route has to change to the sign-in page, where the forgotten PIN is dealt
  // with.
  await teclado.pulsar('Control+Shift+L')
  await enRuta(page, '/auth-usuarios')
  await foto(page, 'olvido1')
  await page.getByRole('button', { name: '¿Olvidaste tu PIN?' }).click()
  await foto(page, 'olvido2')
  await page.getByRole('textbox', { name: 'Contraseña' }).fill('secreta123')
  await page.keyboard.press('Enter')
  await page.getByText('Elige otro PIN').first().waitFor()
  await foto(page, 'olvido3')
  await conPin(page, '1357')
  await enRuta(page, '/')
  await foto(page, 'olvido4')
  await ir(page, '/perfil')
  await foto(page, 'olvido5')
  await page.getByRole('button', { name: '¿Olvidaste tu PIN?' }).click()
  await foto(page, 'olvido6')
  console.log(await texto(page))
})

test('venta y sesión', async ({ browser }) => {
  const { page, teclado } = await equipo(browser)
  // The only sign-in of this test. The query further down takes a session without any condition
  // and relies on that.
  await entrar(page, 'ana@x.mx', 'secreta123')
  await conPin(page, '2468')
  await enRuta(page, '/')
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
  await teclado.pulsar('F4')
  for (const [campo, valor] of [['Nombre', 'Café de olla'], ['Precio con IVA', '20'], ['Existencia', '24']] as const) {
    await teclado.ir(campo)
    await teclado.escribir(valor)
  }
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await foto(page, 'venta1')
  // closed from far away
  nube.nube.cerrarSesion(nube.nube.almacen.una<{ familia: string }>('SELECT familia FROM sesiones')!.familia)
  // Nobody touches the page meanwhile, so whatever the next picture shows is its own reaction to
  // the closed session.
  await page.waitForTimeout(4000)
  await foto(page, 'venta2')
  console.log(await texto(page))
  await page.getByRole('textbox', { name: 'PIN' }).fill('2468')
  await page.keyboard.press('Enter')
  await page.waitForTimeout(1500)
  await foto(page, 'venta3')
  console.log(await texto(page))
  await ir(page, '/crear-venta')
  await foto(page, 'venta4')
})

test('cajero', async ({ browser }) => {
  const { cuenta } = crearCuenta(nube.nube, { correo: 'cris@x.mx', contrasena: 'cajera12345', negocio: 'La suya', nombre: 'Cris' })
  // Creating the account also gave it a shop of its own. Without that tie it belongs to Ana's shop
  // alone, as a cashier.
  nube.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', cuenta)
  agregarPersona(nube.nube, ana.negocio, cuenta, 'cajero')
  const { page } = await equipo(browser, 390, 780, true)
  await entrar(page, 'cris@x.mx', 'cajera12345')
  await page.getByText('Crea tu PIN').first().waitFor()
  await page.keyboard.press('Escape')
  await enRuta(page, '/')
  await foto(page, 'cajero1')
  for (const r of ['/modulos-vavo', '/configuracion-ventas', '/asistente-inicial', '/administracion-usuarios', '/datos-empresa', '/sesiones-dispositivos', '/configuracion', '/configuracion-general', '/perfil', '/respaldos', '/sincronizacion', '/configuracion-red-local', '/consola-sistema']) {
    await ir(page, r)
    await page.waitForTimeout(500)
    // Everything up to the hash is cut off, so the console shows the route asked for beside the
    // one reached, and a redirect stands out.
    console.log(r, '->', page.url().replace(/.*#/, '#'))
    await foto(page, `cajero${r.replaceAll('/', '_')}`)
    // Back to the start each time, so that every page is entered from the same place.
    await ir(page, '/')
  }
})
