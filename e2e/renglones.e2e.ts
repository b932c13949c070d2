/*
 * Receives and returns goods by scanner and keyboard, with an eye on where each key and scan ends
 * up. `empezarIngreso` opens a receipt and picks the supplier, and the local `escanear` waits a
 * little before it scans. Tests about a scan that follows straight on a key call
 * `teclado.escanear` themselves. Two tests also slow down the host's answers, so that a scan
 * arrives while something is still being saved or looked up.
 */
import type { Page } from '@playwright/test'
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import type { Teclado } from './Teclado'
import type { Tienda } from './Tienda'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true, actionTimeout: 20_000 })

/** Whoever types takes the scanner in his hand again first. */
async function escanear(teclado: Teclado, codigo: string) {
  // The pause keeps the scan apart from the keys typed just before it.
  await new Promise(seguir => setTimeout(seguir, 110))
  await teclado.escanear(codigo)
}

async function empezarIngreso(page: Page, teclado: Teclado) {
  await ir(page, '/ingreso-mercancia')
  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  // Needs the stocked shop: these letters must lead to FERRETERA LÓPEZ there.
  await teclado.ir('Proveedor')
  await teclado.escribir('ferretera')
  await teclado.pulsar('Enter')
}

test('a receipt of thirty lines with different quantities and costs takes no click', async ({
  page,
  teclado,
}) => {
  const recibidos = articulos.filter(({ codigoBarras }) => codigoBarras).slice(0, 30)
  // A little more than the last time.
  const costo = (lugar: number) => recibidos[lugar]!.precioCompra * 1.2
  await empezarIngreso(page, teclado)

  for (const [lugar, articulo] of recibidos.entries()) {
    await escanear(teclado, articulo.codigoBarras)
    await expect(page.getByLabel(`Cantidad de ${articulo.nombre}`)).toBeFocused()
    // Place 0 gets 2 pieces and place 27 gets 29, so no two lines have the same quantity and a
    // mix-up would show.
    await teclado.escribir(String(lugar + 2))
    // Most go on with the next one; every third cost is another one.
    if (lugar % 3) continue
    // Reached at places 0, 3, 6 and so on up to 27. The other lines are left with the focus in
    // their quantity, and the next scan must not end up in it.
    await teclado.pulsar('Enter')
    await teclado.escribir(costo(lugar).toFixed(2))
    await teclado.pulsar('Enter')
    await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  }
  // For 30 lines this is 435 + 60 = 495 pieces.
  const piezas = recibidos.reduce((suma, _, lugar) => suma + lugar + 2, 0)
  await expect(page.getByText(`FERRETERA LÓPEZ · ${piezas} piezas`)).toBeVisible()

  // Whoever types a name right behind a quantity looks for the next one.
  await expect(page.getByLabel(`Cantidad de ${recibidos[29]!.nombre}`)).toBeFocused()
  // Place 29 isn't divisible by 3, so the focus is still in its quantity. Letters typed there must
  // move to the search field whole, with the first one included.
  await teclado.escribir('zapapico')
  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toHaveValue('zapapico')
  // Empties the search before saving.
  await teclado.pulsar('Escape')
  await teclado.pulsar('F2')

  await expect(page.getByText('30 artículo(s) recibido(s)')).toBeVisible()
  // 29 pieces and the changed cost both belong to place 27, the last line with a cost of its own.
  await expect(page.getByText('Cant: 29')).toBeVisible()
  await expect(page.getByText(`Costo: $${costo(27).toFixed(2)}`)).toBeVisible()
})

test('what comes for the first time is added in passing, and its pieces are counted once', async ({
  page,
  teclado,
}) => {
  await empezarIngreso(page, teclado)
  await escanear(teclado, '7509998887771')
  await expect(page.getByLabel('Cantidad de 7509998887771')).toBeFocused()
  await teclado.escribir('12')
  // Saving is refused while a line has no article, and closing the message puts the focus on the
  // button that adds it.
  await teclado.pulsar('F2')
  await expect(page.getByRole('alertdialog')).toContainText('7509998887771: no está en el catálogo')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('button', { name: 'Dar de alta' })).toBeFocused()
  await teclado.pulsar('Enter')
  const alta = page.getByRole('dialog', { name: 'Agregar artículo' })
  await expect(alta.getByLabel('Nombre')).toBeFocused()
  // The 12 pieces come with the receipt. A stock entered here as well would count them twice, and
  // the last check of this test looks for 12.
  await expect(alta.getByLabel('Existencia')).toBeHidden()
  await teclado.escribir('Segueta bimetal')
  await teclado.pulsar('Enter')
  await expect(alta.getByLabel(/^Precio/)).toBeFocused()
  await teclado.escribir('58')
  await teclado.pulsar('Enter')
  await expect(alta.getByLabel('Costo con IVA')).toBeFocused()
  await teclado.escribir('34.80')
  await teclado.pulsar('F2')
  await expect(alta).toBeHidden()
  await expect(page.getByLabel('Costo con IVA de Segueta bimetal')).toHaveValue('34.80')
  await teclado.pulsar('F2')
  await expect(page.getByText('1 artículo(s) recibido(s)')).toBeVisible()

  await ir(page, '/ingreso-mercancia')
  await teclado.escribir('segueta')
  await expect(page.getByRole('grid', { name: 'Artículos' })).toContainText(/Segueta bimetal.*12Stock/)
})

test('"24*" behind a scan is of what is scanned next, and the line before keeps its quantity', async ({
  page,
  teclado,
}) => {
  // Takes places 20 and 21 of the articles with a barcode.
  const [clavo, brocha] = articulos.filter(({ codigoBarras }) => codigoBarras).slice(20)
  await empezarIngreso(page, teclado)
  await escanear(teclado, clavo!.codigoBarras)
  await expect(page.getByLabel(`Cantidad de ${clavo!.nombre}`)).toBeFocused()
  // The asterisk makes it a multiplier for the next scan, so the text leaves the quantity field
  // and the line keeps its 1.
  await teclado.escribir('24*')
  await expect(page.getByLabel('Buscar o escanear artículo')).toHaveValue('24*')
  await teclado.escanear(brocha!.codigoBarras)
  await expect(page.getByLabel(`Cantidad de ${brocha!.nombre}`)).toHaveValue('24')
  await expect(page.getByLabel(`Cantidad de ${clavo!.nombre}`)).toHaveValue('1')
})

/** A slow disk: each answer of the host takes so many milliseconds. */
async function conAnfitrionLento(page: Page, tienda: Tienda) {
  // The caller gets this object and changes `demora` in the middle of a test; the value is read
  // again for each message.
  const lento = { demora: 0 }
  // A socket that is already open isn't caught by the route, so the page is left and loaded again.
  // Only answers are delayed; what the page sends goes straight to the host.
  await page.routeWebSocket(/./, pagina => {
    const anfitrion = pagina.connectToServer()
    anfitrion.onMessage(datos => void setTimeout(() => pagina.send(datos), lento.demora))
  })
  await page.goto('about:blank')
  await page.goto(tienda.direccion)
  await expect(page.getByRole('heading').first()).toBeVisible()
  return lento
}

test('what is scanned right after saving begins the next document, and the saved one is saved once', async ({
  page,
  teclado,
  tienda,
}) => {
  const anfitrion = await conAnfitrionLento(page, tienda)
  const [clavo, brocha, cinta] = articulos.filter(({ codigoBarras }) => codigoBarras).slice(20)
  const cantidades = page.getByLabel(/^Cantidad de /)
  // Exactly one line, with one piece: nothing left over from the document before, and no scan
  // counted twice.
  const soloEsta = async ({ nombre }: { nombre: string }) => {
    await expect(page.getByLabel(`Cantidad de ${nombre}`)).toHaveValue('1')
    await expect(cantidades).toHaveCount(1)
  }

  await empezarIngreso(page, teclado)
  await escanear(teclado, clavo!.codigoBarras)
  await soloEsta(clavo!)
  // Slow from here on, so that the scan comes between F2 and the answer to it.
  anfitrion.demora = 200
  await teclado.pulsar('F2')
  await teclado.escanear(brocha!.codigoBarras)
  await expect(page.getByText('Ingreso guardado correctamente')).toBeVisible()
  await soloEsta(brocha!)
  // The new document has no supplier yet, which is why one is chosen again below.
  await expect(page.getByRole('combobox', { name: 'Proveedor' })).toHaveText('Selecciona proveedor')

  // Or its page has gone by then.
  anfitrion.demora = 0
  await page.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Detalle de ingreso')).toBeVisible()
  await teclado.escanear(cinta!.codigoBarras)
  await soloEsta(cinta!)

  await ir(page, '/historial-ingresos-mercancia')
  // One of them was there before.
  await expect(page.getByText('3 ingresos')).toBeVisible()
})

test('what is scanned while a return still looks up its batches doesn’t go back with it', async ({
  page,
  teclado,
  tienda,
}) => {
  const anfitrion = await conAnfitrionLento(page, tienda)
  const [clavo, brocha] = articulos.filter(({ codigoBarras }) => codigoBarras).slice(20)
  await ir(page, '/almacen/devolucion-nueva')
  await page.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  await page.getByText('Queda a mi favor').click()
  await escanear(teclado, clavo!.codigoBarras)
  await expect(page.getByLabel(`Cantidad de ${clavo!.nombre}`)).toHaveValue('1')
  // Set after the first article is in, so that only the lookup and the saving are slow.
  anfitrion.demora = 200
  await teclado.pulsar('F2')
  await teclado.escanear(brocha!.codigoBarras)
  await expect(page.getByText(/^devolucion_proveedor_/)).toBeVisible()
  // The second article stays behind alone with its one piece: the first has gone into the return,
  // and this one begins the next.
  await expect(page.getByLabel(`Cantidad de ${brocha!.nombre}`)).toHaveValue('1')
  await expect(page.getByLabel(/^Cantidad de /)).toHaveCount(1)
})
