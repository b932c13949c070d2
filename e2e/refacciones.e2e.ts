/*
 * Tests the program as a shop for car parts: selling by vehicle, the list of vehicles, new parts,
 * lost sales, related products, wholesalers' price lists and the layout on a phone. Before each
 * test the host is stopped, the parts are put into its data folder and it is started again. The
 * tests then begin with `ir` on the page they need, and many expected counts and prices rest on
 * that fixed stock.
 */
import { expect, test } from './prueba'
import { surtirRefacciones } from './surtirRefacciones'
import { ir } from './vender'

test.beforeEach(async ({ page, tienda }) => {
  // The `page` fixture has already started the host on this folder. It is stopped so that the
  // databases are filled while it isn't running, and the page is loaded anew because its old host
  // is gone.
  await tienda.detener()
  await surtirRefacciones(tienda.carpeta)
  await tienda.iniciar()
  await page.goto(tienda.direccion)
})

test('a customer asks for his car’s brake pads: what fits, what else there is, and the next one is nobody’s', async ({
  page,
  teclado,
}) => {
  await ir(page, '/crear-venta')
  const campo = page.getByPlaceholder('Buscar pieza, número de parte, VIN o placa')
  const hallados = page.getByRole('list', { name: 'Resultados de búsqueda' }).getByRole('listitem')
  const partidas = page.getByRole('list', { name: 'Partidas' })
  await expect(campo).toBeFocused()
  // Part, model and year in one go. The year 2004 lies within the offered 1992-2017, and choosing
  // that vehicle takes its words out of the field, so that only the part is left to search for.
  await teclado.escribir('balata tsuru 2004')
  await page.getByRole('button', { name: 'NISSAN TSURU 1992-2017' }).click()
  await expect(campo).toHaveValue('balata')
  await expect(hallados.filter({ hasText: 'Compatible' })).toHaveCount(3)
  // Sold out: another one goes into the ticket.
  await hallados.filter({ hasText: 'GP1593' }).getByRole('button', { name: 'Sustitutos (2)' }).click()
  // The substitute is picked by its price, and the ticket must then show the economy one and not
  // the part that was looked up.
  await page.getByRole('dialog').getByRole('button', { name: '$190.00' }).click()
  await expect(partidas).toContainText('BALATA DELANTERA ECONOMICA')

  await campo.focus()
  await teclado.escribir('alternador')
  await expect(hallados).toHaveCount(1)
  // With a single hit, Enter opens its panel and puts nothing into the ticket yet.
  await teclado.pulsar('Enter')
  const panel = page.getByRole('dialog', { name: 'ALTERNADOR TSURU' })
  await expect(panel).toContainText('$300.00')
  // That was only a look: what was found is there again, and the next words take its place.
  await teclado.pulsar('Escape')
  await expect(campo).toHaveValue('alternador')
  await expect(hallados).toHaveCount(1)
  // Typed without clearing the field. If the old text weren't replaced, this would read
  // "alternadoralterna" and find nothing.
  await teclado.escribir('alterna')
  await expect(campo).toHaveValue('alterna')
  await expect(hallados).toHaveCount(1)
  await teclado.pulsar('Enter')
  // The locator is looked up again at each use, so `panel` also stands for the dialog opened the
  // second time. The deposit becomes a line of its own in the ticket.
  await panel.getByRole('button', { name: 'Agregar con casco' }).click()
  await expect(partidas).toContainText('DEPÓSITO CASCO: ALTERNADOR TSURU')

  await campo.focus()
  await teclado.escribir('filtro')
  await expect(hallados).toHaveCount(1)
  // The vehicle is still chosen here, so a hit without the mark shows that it isn't simply put on
  // whatever is found.
  await expect(hallados).not.toContainText('Compatible')
  await teclado.pulsar('Escape')
  await teclado.pulsar('F7')
  // The button has its general label again: the vehicle of the last customer isn't carried over.
  await page.getByRole('button', { name: 'Filtrar por vehículo / placa / VIN' }).click()
  await expect(page.getByPlaceholder(/Filtrar marca/)).toBeFocused()
  await teclado.escribir('jetta')
  // Waiting for the other vehicle to go makes sure that the list is narrowed before Enter takes
  // something from it.
  await expect(page.getByRole('dialog').getByText('NISSAN TSURU')).toHaveCount(0)
  await expect(page.getByRole('dialog').getByText('VOLKSWAGEN JETTA')).toBeVisible()
  await teclado.pulsar('Enter', 'Enter')
  await expect(page.getByRole('button', { name: /^VOLKSWAGEN JETTA/ })).toBeVisible()
})

test('the list of vehicles is filled from the common ones, and by hand', async ({ page, teclado }) => {
  await ir(page, '/catalogo-vehicular')
  await page.getByText('Motos').click()
  await page.getByRole('main').getByRole('button', { name: 'Aplicar prelista de motos' }).click()
  await teclado.escribir('pulsar')
  await expect(page.getByText('2 de 2 seleccionados')).toBeVisible()
  await page.getByRole('button', { name: 'Ninguno' }).click()
  await page.getByRole('button', { name: 'Todos' }).click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Se agregaron 2 de la prelista de motos.')).toBeVisible()
  // By hand now: Enter leads from make to model and from there to year, and F2 saves.
  await teclado.pulsar('F4')
  await teclado.escribir('italika')
  await teclado.pulsar('Enter')
  await teclado.escribir('ft125')
  await teclado.pulsar('Enter')
  await teclado.escribir('2015')
  await teclado.pulsar('F2')
  await expect(page.getByText('ITALIKA FT125')).toBeVisible()
})

test('a new part is saved with its number, its drawer and the car that it fits, and found by each of them', async ({
  page,
  teclado,
}) => {
  await ir(page, '/agregar-articulo')
  await page.getByRole('textbox', { name: 'Nombre' }).fill('Bomba de agua')
  await page.getByRole('textbox', { name: /^Precio con IVA/ }).fill('480')
  await page.getByRole('button', { name: /Ficha técnica y gaveta/ }).click()
  // Small letters and no hyphen, yet it must be known as the GP-1593 of the same brand that is in
  // the catalogue. The number is changed afterwards, so that the part can be saved as a new one.
  await page.getByRole('textbox', { name: 'Número de parte' }).fill('gp1593')
  await page.getByRole('textbox', { name: 'Marca pieza' }).fill('brembo')
  await expect(page.getByText(/misma marca y número de parte: «BALATA/)).toBeVisible()
  await page.getByRole('textbox', { name: 'Número de parte' }).fill('wb-77')
  for (const [lugar, donde] of Object.entries({ Pasillo: '3', Anaquel: 'a12', Gaveta: 'G7' }))
    await page.getByRole('textbox', { name: lugar, exact: true }).fill(donde)
  // The place is put together from the three fields: aisle 3 gets a P, a12 becomes A12, G7 stays,
  // which gives P3-A12-G7.
  await expect(page.getByRole('textbox', { name: 'Ubicación en almacén' })).toHaveValue('P3-A12-G7')

  await page.getByRole('button', { name: /Aplicaciones vehiculares/ }).click()
  await page.getByRole('button', { name: 'Agregar vehículo' }).click()
  await expect(page.getByRole('combobox', { name: 'Vehículo / equipo' })).toBeFocused()
  await teclado.escribir('jetta')
  // Enter takes the vehicle found and F2 confirms it.
  await teclado.pulsar('Enter', 'F2')
  await expect(page.getByText('Esta pieza sirve a (1)')).toBeVisible()
  // The same key once more would be one that was pressed twice.
  await page.getByRole('button', { name: 'Listo', exact: true }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.getByRole('button', { name: 'Guardar y seguir con otro' }).click()
  await expect(page.getByText('Producto Bomba de agua guardado en este equipo.')).toBeVisible()

  await ir(page, '/listar-articulos')
  const campo = page.getByPlaceholder(/Pieza, #parte/)
  // Three ways to the same part: its number without the hyphen, a short form of the make with a
  // year, and the aisle from its place. Each must leave exactly one cell.
  for (const busqueda of ['WB77', 'bomba vw jetta 2005', 'bomba p3']) {
    await campo.fill(busqueda)
    await expect(page.getByRole('grid', { name: 'Artículos' }).getByRole('gridcell')).toHaveCount(1)
    await expect(page.getByRole('complementary')).toContainText('WB-77')
  }
})

test('what a customer misses is noted by one key, and what goes with a part is offered beside it', async ({
  page,
  teclado,
}) => {
  await ir(page, '/crear-venta')
  // Nothing in the stock answers to these words, and the button to note the lost sale appears in
  // that case.
  await page.getByPlaceholder('Buscar pieza, número de parte, VIN o placa').fill('cofre chevy')
  await expect(page.getByRole('button', { name: 'Registrar como venta perdida' })).toBeVisible()
  // A browser prints with this key unless the page takes it for itself.
  await teclado.pulsar('Control+p')
  await expect(page.getByText('Venta perdida registrada')).toBeVisible()
  await ir(page, '/ventas-perdidas')
  // The entry is named after the words that were searched for, so they were kept as typed.
  await page.getByRole('button', { name: 'Acciones de cofre chevy' }).click()
  await page.getByText('Marcar pedido').click()
  await expect(page.getByRole('button', { name: 'Pedidas 1' })).toBeVisible()

  await ir(page, '/listar-articulos')
  await page.getByPlaceholder(/Pieza, #parte/).fill('alternador')
  const previa = page.getByRole('complementary')
  await expect(previa).toContainText('ALTERNADOR TSURU')
  await teclado.pulsar('Control+e')
  await page.getByRole('button', { name: 'Más datos', exact: true }).click()
  await page.getByRole('button', { name: /Productos relacionados/ }).click()
  await page.getByRole('button', { name: 'Agregar producto relacionado' }).click()
  await page.getByPlaceholder('Nombre, SKU o código').fill('aceite 20')
  await page.getByRole('dialog').getByText('ACE-01').click()
  await page.getByRole('button', { name: 'Nuevo grupo…' }).click()
  // The form of the article underneath has a "Nombre" of its own; the last one is that of the new
  // group.
  await expect(page.getByRole('textbox', { name: 'Nombre' }).last()).toBeFocused()
  await teclado.escribir('servicio')
  await teclado.pulsar('Enter')
  // The group was typed in small letters and is shown in capitals.
  await expect(page.getByRole('region', { name: 'SERVICIO' })).toContainText('ACEITE 20W50')
  await teclado.pulsar('F2')
  await expect(previa).toContainText('Compatible con este producto')
  await previa.getByRole('button', { name: 'Agregar ACEITE 20W50' }).click()
  // The list still shows the alternator. No mark there means that the button added the related oil
  // and not the part whose preview it stands in; the mark turns up once the oil is searched for.
  await expect(page.getByTitle('En carrito')).toHaveCount(0)
  await page.getByPlaceholder(/Pieza, #parte/).fill('aceite 20')
  await expect(page.getByTitle('En carrito')).toHaveText('1')
})

test('a list that somebody copied brings new parts, and tells what the others should cost now', async ({
  page,
  teclado,
}) => {
  // The machine's own clipboard belongs to all browsers that run at once.
  const pegar = (lista: string) =>
    page.evaluate(texto => {
      // The event is sent to whatever has the focus. It bubbles, so that a listener further up
      // hears it too, and can be cancelled, as a real paste can. Nothing is retried here, which is
      // why the page's button is waited for before the first paste.
      const clipboardData = new DataTransfer()
      clipboardData.setData('text/plain', texto)
      const pegado = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })
      document.activeElement!.dispatchEvent(pegado)
    }, lista)
  await ir(page, '/actualizador-mayoristas')
  await expect(page.getByRole('button', { name: 'Pegar lista' })).toBeVisible()
  // Columns are parted by tabs. GP-1593 is in the catalogue and is updated, although its
  // description is empty; BKR6E is new, hence 1 created and 1 updated.
  await pegar('Marca\tNo. parte\tCosto\tDescripción\nBREMBO\tGP-1593\t200\t\nNGK\tBKR6E\t45\tBujía')
  await expect(page.getByText('2 filas listas · 0 con error')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('Creados 1, actualizados 1')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('#BKR6E')).toBeVisible()

  await ir(page, '/actualizador-mayoristas?pestana=lista')
  await expect(page.getByText('Sin cruces todavía')).toBeVisible()
  // Commas this time, and the number without its hyphen. GP1593 rises from 200 to 220, BKR6E falls
  // from 45 to 40 and XYZ is unknown: 2 pieces known, 1 row not, and only the dearer one is chosen
  // beforehand.
  await pegar('codigo,costo\nGP1593,220\nBKR6E,40\nXYZ,1')
  await expect(page.getByText('2 piezas de tu catálogo · 1 fila que no tienes')).toBeVisible()
  // The cheaper one is for the owner to decide.
  await expect(page.getByText('1 pieza', { exact: true })).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('1 pieza actualizada')).toBeVisible()
  await page.getByRole('button', { name: 'Deshacer última' }).click()
  await expect(page.getByText('1 pieza como antes')).toBeVisible()
  // Undoing must bring back the sale price as well as report it.
  await expect(page.getByText('Hoy $350.00 c/IVA')).toBeVisible()

  // His invoice is a single line.
  await pegar(
    '<cfdi:Comprobante xmlns:cfdi="http://www.sat.gob.mx/cfd/4" Version="4.0" TipoDeComprobante="I" Moneda="MXN" Total="58"><cfdi:Emisor Rfc="MAY010101AAA" Nombre="MAYORISTA"/><cfdi:Conceptos><cfdi:Concepto NoIdentificacion="BKR6E" Cantidad="1" ClaveUnidad="H87" Descripcion="BUJIA" ValorUnitario="50" Importe="50"/></cfdi:Conceptos></cfdi:Comprobante>',
  )
  await expect(page.getByText('1 pieza de tu catálogo')).toBeVisible()
})

test('on a phone the vehicle can be taken off again, and what is said of a part stays clear of its price', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 800 })
  await ir(page, '/listar-articulos')
  const campo = page.getByPlaceholder(/Pieza, #parte/)
  await campo.fill('alternador')
  const aviso = page.getByRole('img', { name: 'Eléctrica' })
  const precio = page.getByText('$2,400.00')
  await expect(precio).toBeVisible()
  await expect(aviso).toBeInViewport({ ratio: 0.9 })
  // Both boxes are measured at the same time. They share a line if the notice begins above the
  // price's lower edge; then its right edge must not pass the price's left one. With the price at
  // x 300, a notice from 200 that is 90 wide ends at 290 and passes, one 120 wide ends at 320 and
  // fails.
  const [dicho, cifra] = await Promise.all([aviso, precio].map(uno => uno.boundingBox()))
  const enLaMismaLinea = dicho!.y < cifra!.y + cifra!.height
  expect(enLaMismaLinea && dicho!.x + dicho!.width > cifra!.x).toBe(false)
  await campo.fill('balata versa 2015')
  await page.getByRole('button', { name: /NISSAN VERSA/ }).click()
  const quitar = page.getByRole('button', { name: 'Quitar vehículo' })
  // The whole button has to be within the 390 pixels, or a thumb couldn't get at it without
  // scrolling.
  await expect(quitar).toBeInViewport({ ratio: 1 })
  await quitar.click()
  await expect(quitar).toHaveCount(0)
})

test('a long code of another maker makes no form wider than the phone', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 800 })
  await ir(page, '/listar-articulos')
  await page.getByRole('gridcell').filter({ hasText: 'ALTERNADOR' }).getByRole('heading').click()
  await page.getByRole('button', { name: 'Ficha', exact: true }).click()
  await page.getByRole('button', { name: 'Agregar código' }).click()
  // 44 characters without a space, so there is no natural place to break the line.
  await page.getByRole('textbox', { name: /^Código/ }).fill('A0001234567890123456789012345678901234567890')
  // Two dialogs can be open at this point, and the last one is that of the code.
  await page.getByRole('dialog').last().getByRole('button', { name: 'Guardar', exact: true }).click()
  const codigo = page.getByRole('button', { name: /^Quitar OEM A000/ })
  await expect(codigo).toBeInViewport({ ratio: 1 })
  const { x, width } = (await codigo.boundingBox())!
  // The right edge is also measured in pixels: it may lie at 390, the width of the window, but not
  // beyond.
  expect(x + width).toBeLessThanOrEqual(390)
})
