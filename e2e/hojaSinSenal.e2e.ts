/*
 * Follows a work sheet from a phone without signal to the office. The cloud server runs inside the
 * test, which puts the account, an article and its stock there before a phone signs in, and later
 * reads the rows that arrive straight from its store. The phone fills in, closes and charges the
 * sheet offline and is killed twice on the way. Once it is online again, a second device opened by
 * the same `abrir` checks what has come through.
 */
import { expect as comprobar, type Page, test } from '@playwright/test'
import { subir, vivas } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { interruptoresPorGiro } from '#nav/access/modulos'
import { entrarSinPin } from './equipo'
import { construirPagina, PAGINA, Telefono } from './Telefono'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 60_000 })

test.slow()
test.beforeAll(construirPagina)

/**
 * `cual` counts the buttons whose name begins with Firmar, from 0: the customer's signature is
 * taken with 0, the technician's with 1. It returns once the pad is gone, so that the next tap
 * can't land on it.
 */
async function firmar(page: Page, cual: number) {
  await page
    .getByRole('button', { name: /^Firmar/ })
    .nth(cual)
    .tap()
  // A page that has just opened takes no touch in its first half second.
  await expect(async () => {
    // Measured again at each try, since the pad may still be moving. On one of 300 by 200 the
    // stroke runs from (60, 100) over (150, 60) to (240, 120).
    const { x, y, width, height } = (await page.locator('.pizarra').boundingBox())!
    await page.mouse.move(x + width * 0.2, y + height * 0.5)
    await page.mouse.down()
    await page.mouse.move(x + width * 0.5, y + height * 0.3, { steps: 8 })
    await page.mouse.move(x + width * 0.8, y + height * 0.6, { steps: 8 })
    await page.mouse.up()
    // A short limit of its own: with the 60 seconds set above, one lost stroke would hold up the
    // next try for a minute.
    await expect(page.getByRole('img', { name: 'Firma capturada' })).toBeVisible({ timeout: 2000 })
  }).toPass()
  await page.getByRole('button', { name: 'Aceptar' }).tap()
  await expect(page.locator('.pizarra')).toHaveCount(0)
}

test('a sheet done without signal on a phone that dies half-way is whole in the office, and charged once', async ({
  browser,
}) => {
  const nube = new ServidorNube()
  await nube.escuchar()
  nube.publicar(PAGINA)
  const contrasena = 'secreta123'
  const { negocio } = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena,
    negocio: 'Cerrajería Ana',
    nombre: 'Ana Ruiz',
  })
  const chapa = nuevoUuid()
  // The movement points to the article by the id made above. Its 10 pieces are the stock that the
  // phone shows before it goes offline.
  subir(nube.nube.almacen, negocio, 'dueno', [
    {
      tabla: 'configuracion',
      id: nuevoUuid(),
      campos: { clave: 'modulos', valor: { ...interruptoresPorGiro('informatica') } },
    },
    { tabla: 'productos', id: chapa, campos: { nombre: 'CHAPA DE BARRA', precio: 100, costo: 60 } },
    {
      tabla: 'movimientos_inventario',
      id: nuevoUuid(),
      campos: {
        id_producto: chapa,
        cantidad: 10,
        motivo: 'CONTEO',
        fecha_movimiento: new Date().toISOString(),
      },
    },
  ])
  // Reads the store at the moment of the call, so each use sees what has arrived by then.
  const filas = (tabla: string) => vivas(nube.nube.almacen, negocio, tabla)
  // Each call opens a device that goes through the first-start screens and signs in to the same
  // account. The phone and the office both come from here.
  const abrir = async () => {
    const telefono = await Telefono.nuevo(browser, nube)
    const { page } = telefono
    page.setDefaultTimeout(60_000)
    await page.getByText('Acepto los Términos').click()
    await page.getByRole('button', { name: 'Omitir y empezar directo' }).click()
    await expect(page).toHaveURL(url => url.hash === '#/')
    await entrarSinPin(page, 'ana@x.mx', contrasena)
    return telefono
  }
  const telefono = await abrir()
  await telefono.guardado()
  await ir(telefono.page, '/listar-articulos')
  // The article has to be on the phone before the signal goes, as nothing can be fetched
  // afterwards.
  await expect(telefono.page.getByText('stock: 10')).toBeVisible()
  await ir(telefono.page, '/')
  await expect(telefono.page.getByText('Hojas de trabajo').first()).toBeVisible()

  await telefono.modoAvion(true)
  await ir(telefono.page, '/hojas-trabajo')
  await expect(telefono.page.getByRole('heading', { name: 'Hojas de trabajo', exact: true })).toBeVisible()
  await telefono.teclado.pulsar('F4')
  await telefono.page.getByLabel(/^Título/).fill('Cambiar chapa')
  await telefono.teclado.pulsar('F2')
  // A screenshot does as the photo: it is a real PNG and needs no file next to the test.
  const foto = await telefono.page.screenshot()
  await telefono.page.getByRole('button', { name: 'Agregar', exact: true }).tap()
  const eleccion = telefono.page.waitForEvent('filechooser')
  await telefono.page.getByText('Tomar foto').tap()
  await (await eleccion).setFiles({ name: 'puerta.png', mimeType: 'image/png', buffer: foto })
  await telefono.page.getByLabel('Observación (opcional)').fill('Cerradura forzada')
  await telefono.teclado.pulsar('F2')
  await expect(
    telefono.page.getByRole('list', { name: 'Fotos y archivos' }).first().locator('img'),
  ).toBeVisible()
  await telefono.page.getByLabel('Nombre del cliente').fill('Luis Gil')
  await firmar(telefono.page, 0)
  await telefono.page.getByLabel('Observaciones de campo').fill('Puerta trasera')
  // No save key is pressed between the last field and this, so the text must have been stored by
  // itself.
  await telefono.matar()

  // Read from `telefono` after the kill, with the time limit set again: the page used before need
  // not be the one that is open now.
  const { page, teclado } = telefono
  page.setDefaultTimeout(60_000)
  await ir(page, '/hojas-trabajo')
  await page.getByText('Cambiar chapa').tap()
  await expect(page.getByLabel('Observaciones de campo')).toHaveValue('Puerta trasera')
  await expect(page.getByLabel('Nombre del cliente')).toHaveValue('Luis Gil')
  await page.getByLabel(/^Nombre del técnico/).fill('Beto Ruiz')
  await firmar(page, 1)
  await page.getByRole('tab', { name: /Materiales/ }).tap()
  // Views that are covered stay in the document with the same texts, so the first visible match is
  // taken.
  const visible = (de: Page, texto: string | RegExp) => de.getByText(texto).filter({ visible: true }).first()
  await page.getByPlaceholder('Buscar o escanear artículo').filter({ visible: true }).fill('chapa')
  await visible(page, 'CHAPA DE BARRA').tap()
  await teclado.pulsar('F2')
  // The article's price is 100 and the sheet asks for 116. The cloud must later show that same 116
  // as the sale's total.
  await expect(page.getByText('Total materiales: $116.00')).toBeVisible()
  await page.getByRole('button', { name: 'Cerrar hoja' }).tap()
  await page.getByText('Cobrar los materiales en la caja').tap()
  await page.getByRole('button', { name: 'Cobrar', exact: true }).tap()
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toHaveCount(0)
  // The change is shown once the sale is on the disk.
  await expect(page.locator('[data-ultima-venta]').filter({ visible: true })).toContainText('Cambio')
  await telefono.matar()
  // Nothing has reached the cloud yet. What turns up there later can only come from what the phone
  // kept through the second kill.
  expect([filas('crm_servicios'), filas('ventas')]).toEqual([[], []])

  await telefono.modoAvion(false)
  // Rows arrive one by one, so all three are asked for until they fit together. A sale sent twice
  // would give [116, 116] and fail, and the photo counts once it has its `imagen_url`.
  await expect
    .poll(() => [
      filas('ventas').map(({ total }) => total),
      filas('crm_evidencias').filter(({ imagen_url }) => imagen_url).length,
      filas('crm_servicios').map(hoja => [hoja.estado, hoja.observaciones_trabajo]),
    ])
    .toEqual([[116], 1, [['CERRADA', 'Puerta trasera']]])
  const oficina = await abrir()
  await ir(oficina.page, '/listar-articulos')
  // 10 less the one that was sold: a sale booked twice would leave 8.
  await expect(oficina.page.getByText('stock: 9')).toBeVisible()
  await ir(oficina.page, '/hojas-trabajo')
  await expect(oficina.page.getByRole('heading', { name: 'Hojas de trabajo', exact: true })).toBeVisible()
  // The list of articles lies below, with filters of its own.
  await oficina.page.locator('[data-etiqueta="Todas"]').last().tap()
  await visible(oficina.page, 'Cambiar chapa').tap()
  await expect(oficina.page.getByText('Hoja cerrada: solo lectura hasta reabrir')).toBeVisible()
  // One for the customer and one for the technician; their pictures may come later than the sheet
  // itself, hence the wait.
  await expect(oficina.page.getByRole('button', { name: 'Ver firma' })).toHaveCount(2, { timeout: 60_000 })
  await oficina.page.getByRole('button', { name: 'PDF reporte' }).tap()
  await expect(oficina.page.getByRole('img', { name: /CHAPA DE BARRA/ }).first()).toBeVisible()
  expect([telefono.errores, oficina.errores]).toEqual([[], []])
  // Both devices go before the server they talk to.
  await oficina.cerrar()
  await telefono.cerrar()
  await nube.cerrar()
})
