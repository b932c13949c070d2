/*
 * Drives the barcode scanner in a browser whose camera is a canvas drawn by the test. ponerCamara
 * puts the canvas in place of the real device, and mostrar then changes the picture on it, so a
 * scan is steered by which code was shown last. The two share one image kept on window, which is
 * why ponerCamara has to come first and a reload leaves the view blank again. One test follows a
 * scanned code from the product form into a sale; the other covers a refused camera and reading by
 * laser.
 */
import fs from 'node:fs'
import { createRequire } from 'node:module'
import type { Page } from '@playwright/test'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
// The writer gets its WebAssembly from disk here, before the first writeBarcode, so it has nothing
// to fetch. Wrapping the file in a new Uint8Array copies it, so that .buffer holds exactly the
// file's bytes and not a larger pool that a Node Buffer may be a view of.
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(fs.readFileSync(wasm)).buffer } })

/** A camera that looks at nothing, until `mostrar` holds a code before it. */
async function ponerCamara(page: Page) {
  // An init script runs on loads that come after it, before the page's own scripts. The page is
  // already open by now, hence the reload at the end.
  await page.addInitScript(() => {
    const lienzo = document.createElement('canvas')
    Object.assign(lienzo, { width: 640, height: 480 })
    const trazos = lienzo.getContext('2d')!
    const dibujo = new Image()
    Object.assign(window, { dibujo })
    // Painting grey first wipes the previous code, and the steady repainting gives the stream new
    // frames. An image without a source also counts as complete, so naturalWidth is what tells
    // whether there is something to draw.
    setInterval(() => {
      trazos.fillStyle = '#ddd'
      trazos.fillRect(0, 0, 640, 480)
      if (dibujo.complete && dibujo.naturalWidth) trazos.drawImage(dibujo, 120, 120, 400, 240)
    }, 50)
    const { mediaDevices } = navigator
    mediaDevices.enumerateDevices = async () => [{ kind: 'videoinput' } as MediaDeviceInfo]
    mediaDevices.getUserMedia = async () => lienzo.captureStream()
  })
  await page.reload()
}

async function mostrar(page: Page, texto: string, format: 'EAN13' | 'QRCode') {
  const { svg } = await writeBarcode(texto, { format, addQuietZones: true })
  await page.evaluate(codigo => {
    const { dibujo } = window as unknown as { dibujo: HTMLImageElement }
    dibujo.src = `data:image/svg+xml,${encodeURIComponent(codigo)}`
    // Waits until the picture can be drawn; the next repaint, some 50 ms later, puts it before the
    // camera.
    return dibujo.decode()
  }, svg)
}

test('the camera gives a product its code and sells it by it', async ({ page, teclado }) => {
  test.slow()
  await ponerCamara(page)
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  await page.getByLabel('Nombre').first().fill('GALLETAS')
  await page.getByLabel(/^Precio con IVA/).fill('18')
  const leer = page.getByRole('button', { name: 'Escanear código de barras' })
  await leer.first().click()
  const camara = page.getByRole('dialog', { name: 'Escanear código de barras' })
  await expect(camara.getByText('Apunta al código')).toBeVisible()
  await teclado.pulsar('Escape')
  await expect(camara).toHaveCount(0)

  await mostrar(page, 'Galletas|GAL-1', 'QRCode')
  await leer.first().click()
  await expect(page.getByText('Eso es un QR de etiqueta')).toBeVisible()
  // The label's QR was read and refused, so nothing of it may have reached the field.
  await expect(page.getByLabel('Código de barras', { exact: true })).toHaveValue('')
  await mostrar(page, '7501055300075', 'EAN13')
  await leer.first().click()
  await expect(page.getByLabel('Código de barras', { exact: true })).toHaveValue('7501055300075')
  await teclado.pulsar('Control+s')
  await expect(page.getByText('Producto GALLETAS guardado')).toBeVisible()

  await ir(page, '/crear-venta')
  await page.getByRole('button', { name: 'Escanear artículo' }).click()
  await expect(page.getByText('GALLETAS agregado a la venta')).toBeVisible()
  // It stays before the camera, and is sold once; what comes after it is the next one.
  await mostrar(page, '7501055300082', 'EAN13')
  // The first code has been in view for many frames and still counts once; the second, which no
  // product has, counts too: 1 + 1 = 2.
  await expect(page.getByText('2 códigos leídos')).toBeVisible()
  // What lies there while somebody tells the till about it isn't sold.
  await page.getByRole('button', { name: 'Dar de alta' }).click()
  await expect(page.getByRole('dialog', { name: 'Agregar artículo' })).toBeVisible()
  await mostrar(page, '7501055300075', 'EAN13')
  // A second is about twenty repaints with the known code in view. Were they read behind the
  // dialog, GALLETAS would be sold again and the quantity at the end would be 2.
  await page.waitForTimeout(1000)
  await mostrar(page, '7501055300082', 'EAN13')
  // Until the camera's picture is that of what lies there now.
  await page.waitForTimeout(1000)
  await teclado.pulsar('Escape')
  await page.getByRole('button', { name: 'Listo' }).click()
  await expect(page.getByRole('button', { name: 'Cantidad: 1' })).toBeVisible()
})

test('says why there is no camera, and a handheld terminal reads with its laser', async ({
  page,
  teclado,
}) => {
  // Registered before ponerCamara, so that its reload applies both scripts and the app finds the
  // changed userAgent from its start.
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'Android' }))
  await ponerCamara(page)
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/lector-codigo')
  // Replaces the working camera in the live page, so the refusal lasts until the next load.
  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => {
      throw new DOMException('', 'NotAllowedError')
    }
  })
  await page.getByRole('button', { name: 'Probar lectura' }).click()
  await expect(page.getByText('Se requiere permiso de cámara para escanear')).toBeVisible()
  await expect(page.getByText('Apunta al código')).toHaveCount(0)
  await teclado.pulsar('Enter')

  await page.getByText('Scanner PDA (láser)').click()
  await page.getByRole('button', { name: 'Probar lectura' }).click()
  await expect(page.getByText('Escanee ahora con el láser')).toBeVisible()
  await teclado.escanear('Martillo|MAR-01')
  await expect(page.getByText('QR de etiqueta · nombre: Martillo · clave: MAR-01')).toBeVisible()
})
