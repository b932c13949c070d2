/*
 * Follows the stock of goods through receipts, returns, counts, spoilage and sales by serial
 * number. Most tests work on one article and compare what the pages say with sums reckoned from
 * its stock at the start. Where the power is cut, the database on the disk is read as well,
 * because a page could tell of something that was never saved. The helpers inside the power cut
 * test depend on each other: one opens a page, one cuts, and one saves, cuts and saves again if
 * the form is still there.
 */
import path from 'node:path'
import type { Page } from '@playwright/test'
import Database from 'better-sqlite3'
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import type { Tienda } from './Tienda'
import { ir } from './vender'

/**
 * Assertions get 20 seconds here, and clicks and fills get the same from the line below.
 */
const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true, actionTimeout: 20_000 })

/**
 * The article that the stock sums are made on. Its starting stock is the base of each expected
 * figure, so a test must not count on what another one did to it.
 */
const { idUuid, codigoBarras, stock } = articulos[20]!
/** The stock that each page tells of. */
async function veStock(page: Page, esperado: number) {
  await ir(page, `/almacen/kardex?id=${idUuid}`)
  await expect(page.getByRole('button', { name: /Stock/ })).toContainText(`Stock ${esperado}`)
  // The page lists a balance for each movement, and the last one has to agree with the button
  // above. The exact match keeps "Saldo 2" from being found in "Saldo 25".
  await expect(page.getByText(`Saldo ${esperado}`, { exact: true }).last()).toBeVisible()
}

test('what is scanned is received, owed and counted, and every page tells the same', async ({
  page,
  teclado,
  tienda,
}) => {
  await ir(page, '/ingreso-mercancia')
  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  // A whole box of it, typed before its code is read.
  await page.getByLabel('Cantidad', { exact: true }).fill('2')
  // This scan takes the 2 typed before it. The three scans after the supplier is chosen add one
  // each, which gives the 5 checked below.
  await teclado.escanear(codigoBarras)
  await page.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  for (let i = 0; i < 3; i++) await teclado.escanear(codigoBarras)
  await expect(page.getByLabel(/^Cantidad de /)).toHaveValue('5')
  // Neither the supplier's list nor suggestions for a scanned code may be left hanging open.
  await expect(page.getByRole('option')).toHaveCount(0)
  await page.getByText('Compra a crédito').click()
  // The comma parts thousands here: five pieces at 1,250 make the $6,250.00 that the supplier is
  // owed further down.
  await page.getByLabel(/^Costo con IVA de /).fill('1,250')
  // One press too many says nothing yet.
  await teclado.pulsar('F2', 'F2')
  // The cost is far above the sale price, so the presses before brought up this warning and no
  // receipt. The next F2 is the one that saves.
  await expect(page.getByText('se vende a $24.36').last()).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('Detalle de ingreso')).toBeVisible()
  // The host is killed as soon as the receipt is shown as saved, so all that the pages say from
  // here on has to come from the disk.
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)

  await ir(page, '/listar-proveedores')
  await expect(page.getByRole('row', { name: 'FERRETERA LÓPEZ' })).toContainText('$6,250.00')
  await ir(page, '/historial-ingresos-mercancia')
  await page.getByPlaceholder('Buscar por proveedor, referencia').fill(articulos[20]!.nombre)
  await expect(page.getByRole('row', { name: /Ingreso #/ })).toContainText('FERRETERA LÓPEZ')
  await veStock(page, stock + 5)

  await ir(page, '/almacen/conteos')
  await page.getByText('Conteo #1').click()
  await page.getByText('Escaneo suma 1').click()
  // Also with the cursor in the search.
  await page.getByPlaceholder('Buscar nombre, SKU').click()
  await teclado.escanear(codigoBarras)
  await teclado.escanear(codigoBarras)
  // This counts articles, not pieces: two scans of the same article make 1 here and a stock of 2
  // at the end.
  await expect(page.getByText('Contados 1 de')).toBeVisible()
  // The scanner types like a keyboard, so its digits would stay in the search if they weren't
  // taken as a scan.
  await expect(page.getByPlaceholder('Buscar nombre, SKU')).toHaveValue('')
  await teclado.pulsar('F2')
  await expect(page.getByText('Se ajustará el stock de 1 artículo(s)')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Conteo cerrado: solo lectura.')).toBeVisible()
  // The count began before the goods came, but what is scanned is there now.
  await veStock(page, 2)
})

test('whoever types a receipt again for having read another invoice into it unties it from that', async ({
  page,
  teclado,
}) => {
  await ir(page, '/historial-ingresos-mercancia')
  await page.getByText('Referencia: F-1024').click()
  await page.getByRole('button', { name: 'Cancelar y capturar de nuevo' }).click()
  await expect(page.getByRole('dialog', { name: 'Cancelar ingreso' })).toBeVisible()
  await teclado.pulsar('Enter')
  // The form that opens after the cancelling still carries the link to the old invoice, and it
  // stays until the button below is pressed.
  await expect(page.getByText('Ligado a la precarga · folio F-1024')).toBeVisible()
  await page.getByRole('button', { name: 'Quitar vínculo' }).click()
  await expect(page.getByText('Ligado a la precarga')).toHaveCount(0)
})

test('along a shelf one scans and types, and presses Enter for none of it', async ({ page, teclado }) => {
  // Another article with a barcode. Comparing the ids leaves out the first article itself, and the
  // test relies on there being one whose id sorts after it.
  const otro = articulos.find(uno => uno.codigoBarras && uno.idUuid > idUuid)!
  await ir(page, '/almacen/conteos')
  await page.getByText('Conteo #1').click()
  await expect(page.getByText('Contados 0 de')).toBeVisible()
  const pregunta = (nombre: string) => page.getByRole('dialog', { name: nombre })
  await teclado.escanear(codigoBarras)
  await expect(pregunta(articulos[20]!.nombre)).toBeVisible()
  // The wrong one: nothing is noted of it.
  await teclado.escanear(otro.codigoBarras)
  await expect(pregunta(otro.nombre)).toBeVisible()
  await teclado.escribir('3')
  // The next scan closes the open question and keeps its 3, with no Enter between. The question it
  // opens is left with Escape, so just one article ends up counted.
  await teclado.escanear(codigoBarras)
  await expect(pregunta(articulos[20]!.nombre)).toBeVisible()
  await teclado.pulsar('Escape')
  await expect(page.getByText('Contados 1 de')).toBeVisible()
})

/** What the disk holds of that article. */
function existencia({ carpeta }: Tienda): number {
  // A connection of its own that only reads, so it can look while the host is running and can't
  // change what it measures.
  const base = new Database(path.join(carpeta, 'bases/orvan_offline_local.db'), { readonly: true })
  // In SQLite total() gives 0 where no row matches, while sum() would give null, so the result is
  // a number in both cases.
  const suma = base.prepare("SELECT total(suma) FROM libro_sumas WHERE cuenta = 'articulo' AND de = ?")
  const piezas = suma.pluck().get(idUuid) as number
  base.close()
  return piezas
}

test('the power goes out while goods come, go back or are counted: the stock changes once', async ({
  page,
  teclado,
  tienda,
}) => {
  // Triples the time allowed: there are three rounds with two cuts each, and one more for the
  // count.
  test.slow()
  const cantidad = page.getByLabel(/^Cantidad de /)
  const abrir = async (ruta: string, titulo: string) => {
    // A page that has just loaded doesn't follow its address yet.
    await expect(page.getByRole('heading').first()).toBeVisible()
    await ir(page, ruta)
    await expect(page.getByRole('heading', { name: titulo })).toBeVisible()
  }
  const elegirProveedor = async () => {
    await page.getByRole('combobox', { name: 'Proveedor' }).click()
    await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  }
  /** As if the browser had gone: a way back that has just begun calls a plain reload off, or goes on after it. */
  const recargar = () =>
    expect(async () => {
      // The blank page in between makes the next address load anew even if it is the one already
      // open. The origin is just scheme, host and port, so the secret isn't handed over a second
      // time. Both steps are tried again together if the browser calls one of them off.
      await page.goto('about:blank')
      await page.goto(new URL(tienda.direccion).origin)
    }).toPass()
  /** The whole machine, or only the browser. */
  const cortar = async (espera: number, soloPagina = false) => {
    // This wait decides how far the save gets before the cut, in milliseconds after the key was
    // pressed.
    await new Promise(seguir => setTimeout(seguir, espera))
    // Here the host goes on running and may finish the save, though the page that asked for it is
    // gone.
    if (soloPagina) return recargar()
    await tienda.reiniciar('SIGKILL')
    await page.goto(tienda.direccion)
  }
  /** Saves, and is cut off; whoever then finds his form again saves once more. */
  const guardarConCorte = async (
    [ruta, titulo]: [string, string],
    { espera, piezas, hecho }: { espera: number; piezas: number; hecho: string },
  ) => {
    // A cut right after the last scan loses that one alone; here it is to come back whole.
    await expect.poll(() => tienda.anotado(new RegExp(`cantidad\\W+${piezas}\\b`))).toBe(true)
    await teclado.pulsar('F2')
    // In the round of 20 milliseconds just the page is lost; in those of 15 and 40 the host is
    // killed.
    await cortar(espera, espera === 20)
    await abrir(ruta, titulo)
    // Whether what comes back had been saved is known a moment later.
    await page.waitForTimeout(500)
    // No line of goods in the form means that the save got through and the form was emptied.
    // Saving again would then have nothing to save.
    if (!(await cantidad.count())) return
    await expect(cantidad).toHaveValue(String(piezas))
    // The first save may have reached the disk although the form came back. This second one must
    // not count the goods twice, which the caller checks in the database.
    await teclado.pulsar('F2')
    // A slow machine finds out only now that it had been saved: then the form is empty.
    await expect(page.getByText(hecho).or(page.locator('[data-campo=lineas] .vacio')).first()).toBeVisible()
    // Leaves behind whatever the save opened, so that the next step starts from a fresh page.
    await recargar()
  }

  const ingreso: [string, string] = ['/ingreso-mercancia', 'Ingresar mercancía']
  const devolucion: [string, string] = ['/almacen/devolucion-nueva', 'Nueva devolución']
  // What the disk has to hold after each step. A round receives 3 and sends back 2, so it grows by
  // one each time and ends at the starting stock plus 3.
  let hay = stock
  for (const espera of [15, 20, 40]) {
    await abrir(...ingreso)
    await elegirProveedor()
    for (let i = 0; i < 3; i++) await teclado.escanear(codigoBarras)
    await expect(cantidad).toHaveValue('3')
    await guardarConCorte(ingreso, { espera, piezas: 3, hecho: 'Detalle de ingreso' })
    hay += 3
    // The figure has to match exactly: a lost receipt would leave it 3 short, and one saved twice
    // 3 over.
    expect(existencia(tienda)).toBe(hay)

    await abrir(...devolucion)
    await elegirProveedor()
    for (let i = 0; i < 2; i++) await teclado.escanear(codigoBarras)
    await expect(cantidad).toHaveValue('2')
    // Else saving asks.
    await page.getByText('Queda a mi favor').click()
    await guardarConCorte(devolucion, { espera, piezas: 2, hecho: 'devolucion_proveedor_' })
    hay -= 2
    expect(existencia(tienda)).toBe(hay)
  }

  await abrir('/almacen/conteos', 'Conteo físico')
  await page.getByText('Conteo #1').click()
  await page.getByText('Escaneo suma 1').click()
  await teclado.escanear(codigoBarras)
  await expect(page.getByText('Contados 1 de')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('Se ajustará el stock de 1 artículo(s)')).toBeVisible()
  await teclado.pulsar('Enter')
  // The host is killed 30 milliseconds after the closing was confirmed, so the count may be found
  // closed or still open.
  await cortar(30)
  await abrir('/almacen/conteos', 'Conteo físico')
  await page.getByText('Conteo #1').click()
  await expect(page.getByText('Contados 1 de')).toBeVisible()
  // The scan has to be there either way. Just the closing may be missing, and then it is asked for
  // and confirmed once more.
  if (!(await page.getByText('Conteo cerrado: solo lectura.').count())) {
    await teclado.pulsar('F2', 'Enter')
    await expect(page.getByText('Conteo cerrado: solo lectura.')).toBeVisible()
  }
  // A count sets the stock to what was counted, whatever the rounds above had brought it to.
  // Closing it twice would still give 1.
  expect(existencia(tienda)).toBe(1)
})

test('a phone in one hand: what stands on the shelf is found, received and put in its place', async ({
  page,
  teclado,
  tienda,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await ir(page, '/listar-articulos')
  await expect(page.getByPlaceholder('Pieza, #parte, VIN o placa')).toBeVisible()
  await expect(page.getByText('60 artículos')).toBeVisible()
  // The cursor isn't in the search yet.
  await teclado.escanear(codigoBarras)
  await page.getByRole('button', { name: 'Ingreso rápido' }).click()
  const ingreso = page.getByRole('dialog', { name: /^Ingreso rápido/ })
  // The exact name matters: without it, a button with a 5 anywhere in its name would be found too.
  await ingreso.getByRole('button', { name: '5', exact: true }).click()
  await ingreso.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  await ingreso.getByLabel('Ubicación en almacén').fill('b-2')
  await teclado.pulsar('Control+s')
  await expect(page.getByText(`Stock: ${stock} → ${stock + 5} (+5)`)).toBeVisible()
  // The message gives the sum as the page knows it; this reads whether the disk has it as well.
  expect(existencia(tienda)).toBe(stock + 5)
})

test('fruit is received by weight, tells how fresh it is, and leaves the stock when it spoils', async ({
  page,
  teclado,
}) => {
  await ir(page, '/agregar-articulo')
  await page.getByLabel('Nombre').first().fill('FRESA')
  // The unit is chosen before the price, because the price field is then looked for under its name
  // for goods sold by the kilo.
  await page.getByRole('combobox', { name: 'Unidad', exact: true }).click()
  await page.getByRole('option', { name: 'KG' }).click()
  await page.getByText('Perecedero', { exact: true }).click()
  await page.getByLabel('Precio por kilo con IVA').fill('60')
  await page.getByLabel('Vida útil (días)').fill('1')
  await page.getByLabel('Calidad').fill('Segunda')
  await teclado.pulsar('Control+s')
  await expect(page.getByText('Producto FRESA guardado')).toBeVisible()

  await ir(page, '/ingreso-mercancia')
  await page.getByPlaceholder('Buscar o escanear artículo').fill('fresa')
  await page.getByText('FRESA', { exact: true }).first().click()
  await expect(page.getByLabel('Cantidad de FRESA')).toBeFocused()
  await teclado.escribir('10.5')
  await page.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Stock: 0 → 10.5')).toBeVisible()

  await ir(page, '/perecederos')
  // With a life of a single day the fruit stands at yellow on the very day it comes in.
  await expect(page.getByText('Amarillo')).toBeVisible()
  await page.getByText('10.5 kg').click()
  await page.getByRole('dialog').getByText('Merma', { exact: true }).click()
  // Here the comma is a decimal one, unlike in 1,250: taking 1.5 from 10.5 leaves the 9 kg clicked
  // next.
  await page.getByRole('dialog').getByLabel('Kilos').fill('1,5')
  await teclado.pulsar('Enter')
  await page.getByText('9 kg', { exact: true }).click()
  await page.getByRole('dialog').getByText('Calidad', { exact: true }).click()
  // The quality typed as "Segunda" on the article is found on its stock in small letters.
  await expect(page.getByRole('combobox', { name: 'Calidad' })).toContainText('segunda')
})

test('a drill comes in and is sold by its number, so that its warranty can be found', async ({
  page,
  teclado,
}) => {
  const codigo = '7501055399991'
  await ir(page, '/agregar-articulo')
  await page.getByLabel('Nombre').first().fill('TALADRO')
  await page.getByLabel('Precio con IVA').fill('1,250')
  await page.getByLabel('Código de barras', { exact: true }).fill(codigo)
  await page.getByText('Controla número de serie').click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Producto TALADRO guardado')).toBeVisible()

  await ir(page, '/ingreso-mercancia')
  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  await teclado.escanear(codigo)
  // Two scans make a quantity of two, so the receipt asks for two serial numbers before it is
  // saved.
  await teclado.escanear(codigo)
  await page.getByRole('combobox', { name: 'Proveedor' }).click()
  await page.getByRole('option', { name: 'FERRETERA LÓPEZ' }).click()
  await teclado.pulsar('F2')
  // The sale opens a dialog of the same name, so this locator serves both times.
  const series = page.getByRole('dialog', { name: 'Series de TALADRO' })
  await expect(series.getByRole('textbox')).toBeFocused()
  await teclado.escanear('BX-1001')
  await teclado.escanear('BX-1002')
  await teclado.pulsar('F2')
  await expect(page.getByText('Detalle de ingreso')).toBeVisible()

  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeVisible()
  await teclado.escanear(codigo)
  await expect(page.getByRole('button', { name: 'TALADRO', exact: true })).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(series.getByRole('textbox')).toBeFocused()
  // The second number is sold on purpose: a sale that simply took the first one in stock would be
  // caught below. One piece needs one number, and the dialog closes without another key.
  await teclado.escanear('BX-1002')
  await expect(series).toHaveCount(0)

  await ir(page, '/almacen/series')
  await expect(page.getByRole('gridcell', { name: 'BX-1001' })).toContainText('En almacén')
  await expect(page.getByRole('gridcell', { name: 'BX-1002' })).toContainText('Vendida')
})
