/*
 * Checks that two tills signed in to one account see each other's products, departments and
 * labels. A cloud server and its account are set up before each test, and caja then starts a till
 * with its own data folder and browser context, so that what they have in common has to travel
 * through that server. The test goes back and forth: one till creates, the other finds and edits,
 * and the first filters by that edit. Tills are noted in a shared list as they are made, and are
 * removed before the cloud is closed.
 */
import { type Browser, expect as comprobar, type Page, test } from '@playwright/test'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { prepararDatos } from './prueba'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
/**
 * Screenshots are taken when this names a folder; otherwise foto returns at once and costs no
 * waiting.
 */
const FOTOS = process.env.FOTOS
const foto = async (page: Page, nombre: string) => {
  if (!FOTOS) return
  await page.waitForTimeout(700)
  await page.screenshot({ path: `${FOTOS}/${nombre}.png` })
}

test.setTimeout(120_000)

let nube: ServidorNube
const tiendas: Tienda[] = []
test.beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
  // caja signs in with this same address and password, so the three must change together.
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ana', nombre: 'Ana Ruiz' })
})
test.afterEach(async () => {
  // splice(0) hands over the tills and empties the list in one go, so the next test doesn't try to
  // delete them again.
  for (const tienda of tiendas.splice(0)) await tienda.borrar()
  await nube.cerrar()
})

/** A till of the shop, signed in. */
async function caja(browser: Browser, { primera = false } = {}) {
  const tienda = new Tienda()
  // Noted before it starts, so that a till that fails on the way up is still removed.
  tiendas.push(tienda)
  await prepararDatos(tienda.carpeta)
  await tienda.iniciar('--nube', nube.url)
  // A context of its own keeps cookies and storage apart from the other till's.
  const page = await (await browser.newContext({ locale: 'es-MX' })).newPage()
  page.setDefaultTimeout(20_000)
  await page.goto(tienda.direccion)
  await page.locator('[data-lugar]').first().waitFor()
  await ir(page, '/auth-usuarios')
  await page.getByLabel('Correo electrónico').fill('ana@x.mx')
  await page.getByRole('textbox', { name: 'Contraseña' }).fill('secreta123')
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: 'PIN (4 a 6 dígitos)' }).fill('2468')
  // The first till of the account chooses the PIN and has to repeat it; a later one is asked for
  // it once.
  if (primera) await page.getByRole('textbox', { name: 'Confirmar PIN' }).fill('2468')
  await page.keyboard.press('Enter')
  await page.locator('[data-lugar]').first().waitFor()
  return { page, teclado: new Teclado(page) }
}

test('what one till puts in order the other one finds so', async ({ browser }) => {
  const una = await caja(browser, { primera: true })
  await ir(una.page, '/agregar-articulo')
  await expect(una.page.getByLabel('Nombre')).toBeFocused()
  await una.teclado.ir('Nuevo')
  await una.teclado.pulsar('Enter')
  await una.page.getByRole('dialog').getByRole('textbox').fill('panadería')
  await una.teclado.pulsar('Enter')
  // Typed in small letters, the department is kept in capitals, and that is the form looked for
  // from here on.
  await expect(una.page.getByRole('combobox', { name: 'Departamento' })).toContainText('PANADERÍA')
  for (const [nombre, precio] of [
    ['Bolillo', '9.24'],
    ['Pan de caja', '48'],
  ]) {
    await una.page.getByLabel('Nombre').fill(nombre!)
    await una.page.getByLabel('Precio con IVA').fill(precio!)
    await una.teclado.pulsar('F2')
    // Saving empties the form for the next product. Without this wait the next name could be
    // filled in and then wiped.
    await expect(una.page.getByLabel('Nombre')).toHaveValue('')
  }

  // This till starts after the products were saved on the other one, so it can have them from the
  // cloud alone.
  const otra = await caja(browser)
  await ir(otra.page, '/listar-articulos')
  const bolillo = otra.page.getByRole('gridcell', { name: 'Bolillo' })
  await expect(bolillo).toContainText('PANADERÍA')
  await expect(bolillo).toContainText('$9.24')

  await ir(una.page, '/etiquetas-articulos')
  const agregar = async (lugar: string, que: string | undefined, nombre: string) => {
    await una.page.getByRole('gridcell', { name: lugar, exact: true }).focus()
    await una.teclado.pulsar('+')
    if (que) await una.page.getByRole('button', { name: que, exact: true }).press('Enter')
    await expect(una.page.getByRole('dialog').getByRole('textbox').first()).toBeFocused()
    await una.teclado.escribir(nombre)
    await una.teclado.pulsar('Enter')
    // The new cell must be there before the next call, which may use it as its lugar: "Trigal"
    // goes under the "Marca" made just before.
    await expect(una.page.getByRole('gridcell', { name: nombre, exact: true })).toBeVisible()
  }
  await agregar('PANADERÍA', 'Grupo', 'Marca')
  await agregar('Marca', 'Etiqueta', 'Trigal')
  await foto(una.page, 'arbol')

  await bolillo.click()
  await otra.page.getByRole('button', { name: 'Editar' }).last().click()
  await otra.page.getByRole('button', { name: 'Más datos', exact: true }).click()
  // The label was made while this till was already running, so finding it shows that changes
  // arrive without a restart.
  await otra.page.getByRole('button', { name: 'Trigal' }).click()
  await foto(otra.page, 'editor-etiqueta')
  await otra.teclado.pulsar('F2')
  await expect(otra.page.getByRole('dialog')).toHaveCount(0)

  await ir(una.page, '/listar-articulos')
  await una.page.getByRole('button', { name: 'Etiquetas', exact: true }).click()
  const menu = una.page.getByRole('complementary', { name: 'Etiquetas' })
  await menu.getByRole('button', { name: 'Trigal' }).click()
  // Now the way back: the label was put on Bolillo at the other till. Waiting for Bolillo with its
  // department comes first, then the absence of Pan de caja shows that the filter is at work.
  await expect(una.page.getByRole('gridcell', { name: 'Bolillo' })).toContainText('PANADERÍA')
  await expect(una.page.getByRole('gridcell', { name: 'Pan de caja' })).toHaveCount(0)
  await foto(una.page, 'menu-etiquetas')
})
