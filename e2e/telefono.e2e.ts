/*
 * Tests the program as a web app on a phone, against a cloud that runs in the same process. Before
 * each test a new cloud is started, the built page is published on it, an account is created and a
 * phone is opened; afterwards both are closed and the phone must have reported no errors. The
 * variables below hold the current ones. Some tests put another phone in the place of `telefono`,
 * so `page` and `teclado` must be taken from it after that, not before. The tests can look into
 * the store of the cloud directly and so compare both sides.
 */
import fs from 'node:fs'
import os from 'node:os'
import path from 'node:path'
import { type Browser, expect, test } from '@playwright/test'
import { vivas } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin } from './equipo'
import { surtir } from './surtir'
import { construirPagina, PAGINA, Telefono } from './Telefono'
import { ir, vender, venderSuelto } from './vender'

// Triples the time limit of the tests in this file.
test.slow()

/** Two nails at 45.50, VAT included. */
const TOTAL = 91

let nube: ServidorNube
let telefono: Telefono
let negocio: string

// Built once for the file; the tests then publish the same page again and again.
test.beforeAll(construirPagina)
test.beforeEach(async ({ browser }) => {
  // The order counts: the phone loads its page from the cloud, so that must be listening and have
  // the page published before a phone is opened.
  nube = new ServidorNube()
  await nube.escuchar()
  nube.publicar(PAGINA)
  negocio = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Abarrotes Ana',
    nombre: 'Ana Ruiz',
  }).negocio
  telefono = await Telefono.nuevo(browser, nube)
})
// The errors are compared last, so a failure here leaves neither a browser nor a server running.
test.afterEach(async () => {
  await telefono.cerrar()
  await nube.cerrar()
  expect(telefono.errores).toEqual([])
})

/**
 * Goes through the first screen without an account: the phone starts with a shop of its own that
 * no cloud knows.
 */
const empezar = async () => {
  const { page } = telefono
  await page.getByText('Acepto los Términos').click()
  await page.getByRole('button', { name: 'Omitir y empezar directo' }).click()
  await expect(page).toHaveURL(url => url.hash === '#/')
}

/** On a phone that has a whole shop from the start. */
const empezarSurtida = async (browser: Browser) => {
  // A new folder for each call, so two tests never share a shop.
  const carpeta = fs.mkdtempSync(path.join(os.tmpdir(), 'telefono-'))
  await surtir(carpeta)
  // The phone from `beforeEach` is closed before its variable is overwritten; `afterEach` would no
  // longer reach it.
  await telefono.cerrar()
  telefono = await Telefono.nuevo(browser, nube, carpeta)
  // Its owner has answered already: the question would come up in the middle of a test.
  await telefono.page.context().grantPermissions(['geolocation'])
}

test('who has no password, only Google, comes in on his phone, too', async () => {
  await empezar()
  const { page } = telefono
  await ir(page, '/auth-usuarios')
  // The wait starts before the tap, or a window that opens quickly would be missed.
  const abierta = page.waitForEvent('popup')
  await page.getByRole('button', { name: 'Entrar o registrarme con Google' }).tap()
  const google = await abierta
  await google.getByLabel('Correo').fill('ana@x.mx')
  await google.getByRole('button').first().click()
  await page.getByRole('button', { name: 'Más tarde', exact: true }).tap()
  await expect(page).toHaveURL(url => url.hash === '#/')
  await expect(page.getByText('Abarrotes Ana').first()).toBeVisible()
})

test('sells in aeroplane mode, is killed in the middle of a ticket, and tells the cloud each sale once', async () => {
  await empezar()
  await entrarSinPin(telefono.page, 'ana@x.mx', 'secreta123')
  await telefono.guardado()
  // Asks the store of the cloud, not the phone, and is a function so that it can be polled.
  const enNube = () => vivas(nube.nube.almacen, negocio, 'ventas').map(venta => Number(venta.total))

  // Offline first and then killed: the phone has to start again from what it keeps itself, with no
  // network to help.
  await telefono.modoAvion(true)
  await telefono.matar()
  await vender(telefono.page, telefono.teclado)
  await vender(telefono.page, telefono.teclado)
  await expect(telefono.page.getByText('Aún no agregas artículos')).toBeVisible()
  // A phone opens no keyboard by itself: the search waits for a finger.
  await telefono.page.getByPlaceholder('Buscar artículo').tap()
  // This ticket is left open, so the kill that follows hits it in the middle.
  await venderSuelto(telefono.page, telefono.teclado, 'Tornillos sueltos', '35')
  await telefono.matar()
  await ir(telefono.page, '/crear-venta')
  await expect(telefono.page.getByText('TORNILLOS SUELTOS')).toBeVisible()
  // Nothing may have reached the cloud yet, or the check after the reconnection would prove
  // little.
  expect(enNube()).toEqual([])

  await telefono.modoAvion(false)
  // Two sales of 91 each and nothing else: the open ticket of 35 isn't a sale and must not show
  // up.
  await expect.poll(enNube, { timeout: 60_000 }).toEqual([TOTAL, TOTAL])
  await telefono.page.reload()
  await ir(telefono.page, '/historial-ventas')
  await expect(telefono.page.getByText(`$${TOTAL}`)).toHaveCount(2)
  // Looked at again after a reload and a visit to the history, when a sale sent twice would have
  // had its chance to appear.
  expect(enNube()).toEqual([TOTAL, TOTAL])

  // Closed from far away: the phone hears it on its open line.
  const sesiones = nube.nube.almacen.todas<{ familia: string; origen: string }>('SELECT * FROM sesiones')
  // A set, since there may be several sessions; what counts is that all of them come from a phone.
  expect(new Set(sesiones.map(({ origen }) => origen))).toEqual(new Set(['MOVIL']))
  for (const { familia } of sesiones) nube.nube.cerrarSesion(familia)
  await expect(telefono.page).toHaveURL(url => url.hash === '#/auth-usuarios')
})

test('a new version comes beside the running one, and takes its place between two sales', async () => {
  await empezar()
  // The running version has to be stored on the phone before a newer one can come beside it.
  await telefono.guardado()
  const { page, teclado } = telefono
  await page.getByPlaceholder('Buscar artículo').or(page.locator('[data-lugar]')).first().waitFor()
  await ir(page, '/crear-venta')
  await page.getByPlaceholder('Buscar artículo').tap()
  await venderSuelto(page, teclado, 'Tornillos sueltos', '35')

  // The same page under another number is enough: what is tested is the change of version, not a
  // difference in the program.
  nube.publicar(PAGINA, { version: '9.9.9' })
  await ir(page, '/sincronizacion')
  const buscar = page.getByRole('button', { name: 'Buscar e instalar si hay nueva' })
  const hallada = page.getByText('Disponible: 9.9.9')
  // The program may have looked by itself meanwhile.
  await expect(buscar.or(hallada).first()).toBeVisible()
  // Between the look and the tap the button may vanish, because the program found the version by
  // itself. The failed tap is swallowed then, and the next line decides.
  if (!(await hallada.isVisible())) await buscar.tap({ timeout: 3000 }).catch(() => {})
  await expect(hallada).toBeVisible()
  await expect(page.getByText('Ya tienes la última versión')).toHaveCount(0)
  await page.getByRole('button', { name: 'Instalar ahora' }).tap()
  await expect(page.getByText('Hay una venta abierta')).toBeVisible()
  // With a ticket open, the install is put off and the old version must still be the running one.
  expect(await telefono.edicion()).not.toBe('9.9.9')

  await page.goBack()
  await expect(page.getByText('TORNILLOS SUELTOS')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Nobody asks again: paying the ticket is what lets the new version in. The function itself is
  // handed over, so each poll reads the version anew.
  await expect.poll(telefono.edicion, { timeout: 60_000 }).toBe('9.9.9')
  await ir(page, '/historial-ventas')
  // The sale made just before the change is in the history of the new version.
  await expect(page.getByText('Total $35.00')).toBeVisible()
})

test('one window works at a time, and the user says which', async () => {
  await empezar()
  const primera = telefono.page
  // Both windows belong to the same phone and so share its data, which just one of them may hold.
  const otra = await telefono.otraVentana()
  await expect(otra.getByText('Tiendora está abierta en otra ventana')).toBeVisible()
  await otra.getByRole('button', { name: 'Usar esta ventana' }).tap()
  await expect(otra.locator('[data-lugar]').first()).toBeVisible()
  await expect(primera.getByText('Tiendora está abierta en otra ventana')).toBeVisible()
  // Safari keeps a page aside as it is, and nobody could take anything from it.
  await otra.evaluate(() => dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true })))
  await primera.reload()
  await expect(primera.locator('[data-lugar]').first()).toBeVisible()
})

test('a shop whose data are damaged goes on with the copy that the phone keeps', async ({ browser }) => {
  await empezarSurtida(browser)
  const { page, teclado } = telefono
  // Lists the copies by file name: one that begins with 20, in the folder named after the
  // database. Exactly one must be there before the data are touched, since the recovery lives on
  // it.
  const copias = async () =>
    (await telefono.archivos()).filter(ruta => /^bases-copias\/orvan_offline_local.db\/20.*\.db$/.test(ruta))
  // A file that is just being written can't be read.
  await expect(async () => expect(await copias()).toHaveLength(1)).toPass({ timeout: 40_000 })
  await page.goto('about:blank')
  // The page before lets go of its files a moment later.
  await expect(() => telefono.archivos('bases/orvan_offline_local.db')).toPass()
  // A new start on the same files, at which the program has to notice the state of its data and
  // offer the copy.
  await telefono.abrir()
  await page.getByRole('button', { name: 'Recuperar los datos' }).tap()
  await expect(page.getByRole('alertdialog')).toContainText('La tienda está como en la copia')
  await teclado.pulsar('Enter')
  await ir(page, '/crear-venta')
  await page.getByPlaceholder(/Buscar pieza/).tap()
  // An article from the filled shop is found again, so the copy held real data and not just an
  // empty shop.
  await teclado.escribir('tornillo')
  await expect(
    page
      .getByLabel('Resultados de búsqueda')
      .getByText(/^Tornillo/)
      .first(),
  ).toBeVisible()
})

// The same day is run twice: once with the keyboard taking room from the page, once with it lying
// over the page.
for (const encima of [false, true])
  test(`one thumb finds, sells, collects and closes the day, and the keyboard ${encima ? 'over' : 'under'} the page hides no field`, async ({
    browser,
  }) => {
    await empezarSurtida(browser)
    // Set after `empezarSurtida`, which replaces the phone; before it, the setting would go to the
    // one that is closed.
    telefono.tecladoEncima = encima
    const { page, teclado } = telefono
    await page.getByText('Nueva Venta').tap()
    await page.getByPlaceholder('Buscar pieza').tap()
    // What is done inside the callback happens with the keyboard up, so a result hidden by it
    // couldn't be tapped.
    await telefono.conTeclado(async () => {
      await teclado.escribir('tornillo')
      await page.getByLabel('Resultados de búsqueda').getByRole('listitem').first().tap()
    })
    await page.getByRole('button', { name: 'Cobrar', exact: true }).tap()
    await page.getByLabel('Recibido').tap()
    await telefono.conTeclado(async () => {
      await teclado.escribir('20')
      // A ratio of 1 asks for the whole text: while the amount is typed, the total may not be cut
      // off even in part.
      await expect(page.getByRole('dialog').getByText('Total', { exact: true })).toBeInViewport({ ratio: 1 })
      await page.getByRole('button', { name: 'Continuar' }).tap()
    })
    await expect(page.getByText('recibido $20.00')).toBeVisible()
    if (!encima) {
      // On its side, the phone has room for one article above its keyboard.
      const derecho = page.viewportSize()!
      await page.getByPlaceholder('Buscar pieza').tap()
      await page.setViewportSize({ width: 844, height: 190 })
      await teclado.escribir('tornillo')
      const hallado = page.getByLabel('Resultados de búsqueda').getByRole('listitem').first()
      await expect(hallado).toBeInViewport({ ratio: 0.8 })
      // The upright size comes back, since the steps below go on with the same page.
      await page.setViewportSize(derecho)
    }
    // Above it stand the tiles, below it the total.
    await ir(page, '/venta-rapida')
    await expect(page.getByText('Peso: captura manual')).toBeVisible()
    await page.getByPlaceholder('Descuento').last().tap()
    // Typing is enough here: the helper is called for the field that was tapped last.
    await telefono.conTeclado(() => teclado.escribir('0'))
    // A long list to choose from, with a field of its own.
    await ir(page, '/configuracion-sat')
    await page.getByRole('combobox', { name: 'Régimen fiscal' }).tap()
    await page.getByPlaceholder('Buscar', { exact: true }).tap()
    await telefono.conTeclado(async () => {
      await teclado.escribir('sueldos')
      // The option begins with its code, so the search by word and the choice by number must meet
      // in the same entry.
      await page.getByRole('option', { name: /^605/ }).tap()
    })
    await ir(page, '/historial-cortes')
    await page.getByRole('button', { name: 'Realizar corte' }).last().tap()
    await page.getByRole('button', { name: 'Confirmar corte' }).tap()
    // The first closing makes the empty notice go away, which shows that it was recorded.
    await expect(page.getByText('No hay cortes registrados')).toHaveCount(0)
  })

test('where the browser has deleted the shop, the next start says so', async () => {
  await empezar()
  await telefono.guardado()
  // Noted by the program soon after its first page, and not missed before.
  await telefono.page.waitForFunction(() => document.cookie.includes('hay_tienda'))
  // Everything is taken away at once, after the mark in the cookie was seen; without that wait the
  // program might have nothing to tell it a shop was ever here.
  await telefono.borrarTodo()
  await expect(telefono.page.getByText('Faltan los datos de tu tienda')).toBeVisible()
})

test('a browser that keeps no data says so', async () => {
  const { page } = telefono
  // Runs before the scripts of the page at the next load, hence the reload. Both the class and the
  // property of `navigator` are taken away, so either way of asking finds no storage.
  await page.addInitScript(() => {
    Reflect.deleteProperty(window, 'StorageManager')
    Object.defineProperty(navigator, 'storage', { value: undefined })
  })
  await page.reload()
  await expect(page.getByText('Aquí no se pueden guardar los datos')).toBeVisible()
})

test('files that the browser has closed in its sleep are opened again, and the ticket is still there', async () => {
  await empezar()
  const { page, teclado } = telefono
  await ir(page, '/crear-venta')
  await page.getByPlaceholder('Buscar artículo').tap()
  await venderSuelto(page, teclado, 'Tornillos sueltos', '35')
  // The open ticket is written a moment after its last change, on a busy disk a longer one.
  await page.waitForTimeout(5000)
  // All three start together: the wait for the reload must be set before the sale that triggers
  // it, or the event could pass unseen.
  await Promise.all([
    page.waitForEvent('domcontentloaded'),
    page.workers()[0]!.evaluate(() => {
      // Replaces `write` on the prototype, so handles that are already open fail as well, with the
      // error a closed one gives. The worker of the reloaded page has its own untouched prototype,
      // so the patch needs no undoing.
      const manija = Reflect.get(globalThis, 'FileSystemSyncAccessHandle').prototype
      manija.write = () => {
        throw new DOMException('closed', 'InvalidStateError')
      }
    }),
    teclado.pulsar('F2', 'Enter'),
  ])
  // F2 and Enter tried to pay, but the write failed: the ticket has to be open still, neither lost
  // nor sold.
  await expect(page.getByText('TORNILLOS SUELTOS')).toBeVisible()
})

test('a backup file brings the shop of one phone to another', async ({ browser }) => {
  await expect(telefono.page.getByText('no pasa a la app instalada')).toBeVisible()
  await empezar()
  const { page, teclado } = telefono
  await vender(page, teclado)
  await ir(page, '/configuracion-general')
  await page.getByRole('button', { name: 'Exportar respaldo cifrado' }).tap()
  await expect(page.getByRole('textbox', { name: /^Contraseña/ })).toBeFocused()
  // The password is typed twice, with Enter leading from the first field to its repetition.
  await teclado.escribir('mi tienda 1')
  await teclado.pulsar('Enter')
  await teclado.escribir('mi tienda 1')
  const descarga = page.waitForEvent('download')
  await teclado.pulsar('Enter')
  // The process number keeps test processes that run side by side from writing to the same file.
  const archivo = path.join(os.tmpdir(), `respaldo-${process.pid}.tdra`)
  await (await descarga).saveAs(archivo)

  // Read into memory and handed over under another name, so the import can't lean on the name it
  // was exported with.
  const respaldo = {
    name: 'tienda.tdra',
    mimeType: 'application/octet-stream',
    buffer: fs.readFileSync(archivo),
  }
  await telefono.cerrar()
  // Opened without a folder, so this phone has no sales. Neither phone has logged in, so the cloud
  // can't bring them over either.
  telefono = await Telefono.nuevo(browser, nube)
  await empezar()
  const { page: otra, teclado: teclas } = telefono
  await ir(otra, '/configuracion-general')
  const eleccion = otra.waitForEvent('filechooser')
  await otra.getByRole('button', { name: 'Importar respaldo cifrado' }).tap()
  await (await eleccion).setFiles(respaldo)
  await expect(otra.getByRole('textbox', { name: /^Contraseña/ })).toBeFocused()
  await teclas.escribir('mi tienda 1')
  await teclas.pulsar('Enter')
  await otra.getByRole('button', { name: 'Sobrescribir y restaurar', exact: true }).tap()
  // All of it goes to the disk, which others may be using.
  await expect(otra.getByRole('alertdialog')).toContainText('Datos restaurados', { timeout: 60_000 })
  await teclas.pulsar('Enter')
  await ir(otra, '/')
  // The sale of 91 made on the first phone now shows on the home page of the second.
  await expect(otra.getByText(`$${TOTAL}`).first()).toBeVisible()
})
