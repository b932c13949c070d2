/*
 * Works the till as a cashier does, mostly from the keyboard and the scanner, and compares the
 * screen with the printed ticket and the database on disk. Helpers open the till and add one
 * product, which also goes on the ticket, so many tests begin with one piece of it there. The
 * tests then follow where typed keys and scanned codes go, what stays in sight on small screens,
 * and what is left after a restart or a power cut in the middle of charging.
 */
import fs from 'node:fs'
import path from 'node:path'
import type { Download, Locator, Page } from '@playwright/test'
import Database from 'better-sqlite3'
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import type { Teclado } from './Teclado'
import type { Tienda } from './Tienda'
import { ir, venderSuelto } from './vender'

/** The wait for a page that starts on a busy machine. */
const expect = comprobar.configure({ timeout: 20_000 })

const CODIGO = '7501055300075'

/**
 * The placeholder names either an article or a piece, and both are the same search.
 */
const campo = (page: Page) => page.getByPlaceholder(/Buscar (artículo|pieza)/)

async function abrirCaja(page: Page, teclado: Teclado) {
  // The shortcut is pressed only once the start page is there, so a caller must come from a load
  // that leads to it.
  await expect(page).toHaveURL(url => url.hash === '#/')
  await teclado.pulsar('Control+4')
  await expect(campo(page)).toBeFocused()
}

/** Adds the product to the catalogue, and with that to the ticket. */
async function altaProducto(page: Page, teclado: Teclado) {
  await teclado.pulsar('F4')
  await expect(page.getByRole('dialog', { name: 'Agregar artículo' })).toBeVisible()
  // The price has to stay last: Enter is pressed from that field, and it is from there that it
  // leads on to the stock.
  const datos = {
    Nombre: 'Café de olla 250 g',
    'Código de barras': CODIGO,
    'Precio con IVA': '20',
  }
  for (const [nombre, valor] of Object.entries(datos)) {
    await teclado.ir(nombre)
    await teclado.escribir(valor)
  }
  // The stock comes next.
  await teclado.pulsar('Enter')
  // The stock that later checks count down from, such as the 22 left after two are sold.
  await teclado.escribir('24')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByRole('button', { name: 'CAFÉ DE OLLA 250 G', exact: true })).toBeVisible()
  await expect(campo(page)).toBeFocused()
}

async function textoDePdf(descarga: Download): Promise<string> {
  const archivo = test.info().outputPath('ticket.pdf')
  await descarga.saveAs(archivo)
  const pdf = await getDocument({ verbosity: 0, data: new Uint8Array(fs.readFileSync(archivo)) }).promise
  const { items } = await (await pdf.getPage(1)).getTextContent()
  // A PDF holds its text in scattered pieces, some of them marks without text. They are joined
  // with spaces and runs of spaces are made one, so that a name or a total can be searched for as
  // it reads. Only the first page is looked at.
  const texto = items.map(pieza => ('str' in pieza ? pieza.str : '')).join(' ')
  return texto.replace(/ +/g, ' ')
}

/** What the device holds of sales and stock, once the program has stopped. */
function leerDisco({ carpeta }: Tienda) {
  const base = new Database(path.join(carpeta, 'bases/orvan_offline_local.db'), { readonly: true })
  const ventas = base.prepare('SELECT payloadJson FROM venta_local').pluck().all() as string[]
  // In SQLite total gives 0 where sum would give null, so an empty ledger still yields a number.
  const piezas = base
    .prepare("SELECT total(suma) FROM libro_sumas WHERE cuenta = 'articulo'")
    .pluck()
    .get() as number
  base.close()
  return { ventas: ventas.map(json => JSON.parse(json)), piezas }
}

test.describe('on the first day', () => {
  test.use({ configurada: false })

  test('a cashier sells with the keyboard alone, and finds it all after a restart', async ({
    page,
    teclado,
    tienda,
  }) => {
    test.slow()
    await expect(page.getByText('Acepto los Términos')).toBeVisible()
    await teclado.ir('Acepto los Términos')
    await teclado.pulsar('Space')
    await teclado.ir('Omitir y empezar directo')
    await teclado.pulsar('Enter')
    await abrirCaja(page, teclado)
    await altaProducto(page, teclado)
    // Takes off the piece that adding the product put on the ticket; otherwise the two scans would
    // make three.
    await teclado.pulsar('Delete')
    await teclado.escanear(CODIGO)
    await teclado.escanear(CODIGO)
    await expect(page.getByRole('listitem')).toContainText('CAFÉ DE OLLA 250 G')
    await expect(page.getByRole('button', { name: 'Cantidad: 2' })).toBeVisible()

    await teclado.pulsar('F2')
    const pago = page.getByRole('dialog', { name: 'VENTA DE CONTADO' })
    await expect(pago).toContainText('$40.00')
    await teclado.escribir('100')
    // 100 received for two pieces at 20 leave 60.00 in change.
    await expect(pago).toContainText('$60.00')
    await teclado.pulsar('Enter')
    await expect(page.getByText('Cambio')).toBeVisible()
    await expect(page.getByText('$60.00')).toBeVisible()
    await expect(campo(page)).toBeFocused()

    // That nothing was printed is said once the word of the sale has gone by.
    await teclado.ir('Cerrar')
    await teclado.pulsar('Enter')
    await teclado.ir(/^Opciones$/)
    await teclado.pulsar('Enter')
    await teclado.ir('Guardar el ticket en PDF')
    // The wait for the download starts before the key is pressed, as the event could otherwise
    // pass unseen.
    const [descarga] = await Promise.all([page.waitForEvent('download'), teclado.pulsar('Enter')])
    const ticket = await textoDePdf(descarga)
    expect(ticket).toContain('CAFÉ DE OLLA 250 G')
    expect(ticket).toMatch(/TOTAL \$40\.00/)

    await tienda.reiniciar()
    await page.goto(tienda.direccion)
    await abrirCaja(page, teclado)
    await teclado.escribir('cafe')
    // Typed without its accent, the word still finds the product. Of the 24 pieces two are sold.
    await expect(page.getByRole('list', { name: 'Resultados de búsqueda' })).toContainText('Stock 22')
    await teclado.pulsar('Control+2')
    await expect(page.getByPlaceholder('Buscar cliente, folio')).toBeFocused()
    // A locator that matches several rows would fail here, so this also says that there is exactly
    // one sale.
    await expect(page.getByRole('row')).toContainText('$40.00')
    await teclado.pulsar('ArrowDown', 'Enter')
    const detalle = page.getByRole('dialog', { name: /^Venta / })
    await expect(detalle).toContainText('CAFÉ DE OLLA 250 G')
    await expect(detalle).toContainText('$40.00')
  })
})

test('a code is sold wherever the cursor is, and is never taken for money', async ({ page, teclado }) => {
  await abrirCaja(page, teclado)
  await altaProducto(page, teclado)
  const piezas = (cuantas: number) =>
    expect(page.getByRole('button', { name: `Cantidad: ${cuantas}` })).toBeVisible()
  // Adding the product left one piece on the ticket, so the first scan makes two. The digits must
  // not stay behind in the discount, where the cursor was.
  await page.getByPlaceholder('Descuento').click()
  await teclado.escanear(CODIGO)
  await piezas(2)
  await expect(page.getByPlaceholder('Descuento')).toHaveValue('')
  await expect(campo(page)).toBeFocused()
  // A button has the cursor this time. Had the scan pressed it, another ticket would be on screen
  // and the count would not be three.
  await page.getByRole('button', { name: 'Nuevo ticket' }).focus()
  await teclado.escanear(CODIGO)
  await piezas(3)

  await teclado.pulsar('F2')
  const pago = page.getByRole('dialog', { name: 'VENTA DE CONTADO' })
  await expect(pago.getByLabel('Recibido')).toBeFocused()
  // In the payment dialog a code could pass for a sum received. It is refused with a request to
  // scan it again, and the field stays empty.
  await teclado.escanear(CODIGO)
  await expect(page.getByText(`vuelve a escanear ${CODIGO}`)).toBeVisible()
  await expect(pago.getByLabel('Recibido')).toHaveValue('')
  await teclado.pulsar('Enter')
  // Enter with nothing typed counts as the exact sum, three pieces at 20.
  await expect(page.getByText('recibido $60.00')).toBeVisible()

  await teclado.pulsar('Control+1')
  await expect(page.getByRole('heading', { name: /^¡Buen/ })).toBeVisible()
  await teclado.escanear(CODIGO)
  // The sale is finished, so a scan on the start page opens the till with a ticket of one piece.
  await piezas(1)
})

test.describe('with a long ticket', () => {
  test.use({ surtida: true })

  test('the line just scanned is in sight, and the total, on a phone too', async ({ page, teclado }) => {
    await abrirCaja(page, teclado)
    const partidas = page.getByRole('listitem')
    const descubierto = (parte: Locator) =>
      parte.evaluate(elemento => {
        const { left, right, top, bottom } = elemento.getBoundingClientRect()
        // Asks what lies on top at two points, 4 px inside the upper and the lower edge. Outside
        // the window the answer is null, which no element contains, so a line that is scrolled
        // away counts as hidden just like one that is covered.
        const puntos = [top + 4, bottom - 4].map(y => document.elementFromPoint((left + right) / 2, y))
        return puntos.every(encima => elemento.contains(encima))
      })
    const hay = articulos.filter(({ stock }) => stock > 0)
    for (const [n, { codigoBarras }] of hay.slice(0, 12).entries()) {
      // The last of the twelve is scanned on a phone's screen, with the list already long.
      if (n === 11) await page.setViewportSize({ width: 390, height: 844 })
      await teclado.escanear(codigoBarras)
      await expect(partidas).toHaveCount(n + 1)
      // A short list fits anyway; the check begins with the tenth line.
      if (n < 9) continue
      await expect.poll(() => descubierto(partidas.last())).toBe(true)
      expect(await descubierto(page.locator('output:visible').last())).toBe(true)
    }
    // A laptop whose page is enlarged: the last of what a search finds can be reached, too.
    await page.setViewportSize({ width: 853, height: 480 })
    await teclado.escribir('a')
    const hallados = page.getByLabel('Resultados de búsqueda').getByRole('listitem')
    await expect(hallados.first()).toBeVisible()
    await teclado.pulsar('ArrowUp')
    // From the search field the up arrow goes round to the last result, the one most likely to lie
    // below the edge.
    await expect(hallados.last().locator('[aria-current=true]')).toBeVisible()
    await expect.poll(() => descubierto(hallados.last())).toBe(true)
  })
})

test('what is typed goes into the search, whatever was pressed last', async ({ page, teclado }) => {
  await abrirCaja(page, teclado)
  await altaProducto(page, teclado)
  const iva = page.getByLabel(/^Aplicar IVA/)
  await iva.click()
  await expect(iva).not.toBeChecked()
  // The click left the cursor on the tick box. The space between the two words would tick it again
  // if the keys went there.
  await teclado.escribir('coca cola')
  await expect(campo(page)).toHaveValue('coca cola')
  await expect(iva).not.toBeChecked()
  await teclado.pulsar('Escape')
  for (const tecla of ['Enter', 'Escape']) {
    await page.getByPlaceholder('Descuento').fill('5')
    await teclado.pulsar(tecla)
    // The key is given as the message, so a failure tells which of the two did not lead back.
    await expect(campo(page), tecla).toBeFocused()
  }
  // What was refused is typed anew, not on, wherever the cursor is by then.
  const descuento = page.getByPlaceholder('Descuento')
  await descuento.fill('500')
  // The refused 500 stays in the field for both rounds. First F3 is pressed, and the next F2 must
  // bring the cursor back and refuse it again; then 5 is typed, which replaces the old figure
  // instead of making 5005.
  for (const bueno of ['', '5']) {
    await teclado.pulsar('F2')
    await expect(page.getByText('“500”: Es más que la venta')).toBeVisible()
    await expect(descuento).toBeFocused()
    if (bueno) await teclado.escribir(bueno)
    else await teclado.pulsar('F3')
  }
  await expect(descuento).toHaveValue('5')

  await page.getByRole('button', { name: 'Limpiar', exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Dejar en espera' }).click()
  await expect(page.getByText('Aún no agregas artículos')).toBeVisible()
  // The spaces in it matter again: if the button just used still had the cursor, they would press
  // it and bring the question back.
  await teclado.escribir('jabon de barra')
  await expect(campo(page)).toHaveValue('jabon de barra')
  await expect(page.getByRole('dialog')).toHaveCount(0)

  // Also what is found for it shows again after a search in another tab.
  await teclado.pulsar('Escape', 'Control+3')
  await expect(page.getByPlaceholder(/^Buscar por título/)).toBeFocused()
  await ir(page, '/listar-clientes')
  await expect(page.getByPlaceholder(/^Buscar por nombre, alias/)).toBeFocused()
  await ir(page, '/crear-venta')
  await expect(campo(page)).toBeFocused()
  await teclado.escribir('cafe')
  await expect(page.getByRole('list', { name: 'Resultados de búsqueda' })).toContainText('Café de olla')
})

test('of many open tickets the one on screen is in sight, also on a phone', async ({ page, teclado }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  await ir(page, '/crear-venta')
  await expect(campo(page)).toBeVisible()
  const tickets = page.getByRole('tab')
  const elegido = page.getByRole('tab', { selected: true })
  for (const cuantos of [2, 3, 4]) {
    // There is never more than one without anything on it.
    await venderSuelto(page, teclado, `Clavo ${cuantos}`, '1')
    await teclado.pulsar('F7')
    await expect(tickets).toHaveCount(cuantos)
    // Nine tenths of the tab have to be inside the window, which leaves room for a rounded edge
    // but not for a tab cut in half.
    await expect(elegido).toBeInViewport({ ratio: 0.9 })
  }
  // From the fourth ticket, the newest, back to the first.
  await teclado.pulsar('PageUp', 'PageUp', 'PageUp')
  await expect(elegido).toBeInViewport({ ratio: 0.9 })
})

test('another ticket leads back to the search, whichever field had the cursor', async ({ page, teclado }) => {
  await abrirCaja(page, teclado)
  await altaProducto(page, teclado)
  const cliente = page.getByLabel('Cliente (alias)')
  const primera = page.getByRole('tab').first()
  // The customer comes first for a reason: his 12 stays on the first ticket, and the check at the
  // end of each round relies on it while the other fields are tried.
  const campos = {
    cliente,
    descuento: page.getByPlaceholder('Descuento'),
    nota: page.getByLabel('Nota interna'),
  }
  // Three ways from the first ticket to another one. Each is tried from each of the three fields,
  // nine rounds in all.
  const cambios = {
    F7: () => teclado.pulsar('F7'),
    PageDown: () => teclado.pulsar('PageDown'),
    tab: () => page.getByRole('tab').nth(1).click(),
  }
  await teclado.pulsar('F7', 'PageUp')
  await page.getByText('Más del documento').click()
  for (const [nombre, entrada] of Object.entries(campos))
    for (const [cambio, cambiar] of Object.entries(cambios)) {
      await primera.click()
      // The note may be folded away again after a change of ticket. It is unfolded only when
      // hidden, since a click on the open one would close it.
      if (nombre === 'nota' && !(await entrada.isVisible())) await page.getByText('Más del documento').click()
      await entrada.fill('12')
      await cambiar()
      await teclado.escribir('cafe')
      await expect(campo(page), `${nombre}, ${cambio}`).toHaveValue('cafe')
      // The other ticket keeps its own customer: what was typed on the first has not come along.
      await expect(cliente).toHaveValue('PUBLICO GENERAL')
      await primera.click()
      await expect(cliente).toHaveValue('12')
    }
  // A name that was only taken away is the general public again, on the ticket where it stood.
  await cliente.fill('')
  await teclado.pulsar('PageDown', 'PageUp')
  await expect(cliente).toHaveValue('PUBLICO GENERAL')
  // There is none before the first one.
  await teclado.pulsar('F6', 'PageUp')
  // Going back from the first ticket changes nothing, but the cursor still returns from the field
  // to the search.
  await expect(campo(page)).toBeFocused()
})

test('what is typed and scanned before a screen is there waits for it', async ({ page, teclado }) => {
  await abrirCaja(page, teclado)
  await altaProducto(page, teclado)
  await teclado.pulsar('Delete')
  // The ticket must be seen empty before the reload, or the count of one further down could come
  // from the old piece.
  await expect(page.getByText('Aún no agregas artículos')).toBeVisible()
  await teclado.pulsar('Control+1')
  // A slow machine: the till and its dialogs take their time.
  await page.route(/assets\/(PantallaVenta|DialogoFormaPago)/, async ruta => {
    await new Promise(seguir => setTimeout(seguir, 700))
    await ruta.continue()
  })
  // Loads the program again, so that its parts are fetched through the delay.
  await page.reload()
  await expect(page.getByRole('heading', { name: /^¡Buen/ })).toBeVisible()
  await teclado.pulsar('F2')
  await teclado.escanear(CODIGO)
  // The code was scanned while the till was still loading. It must be neither lost nor left in the
  // search as text.
  await expect(page.getByRole('button', { name: 'Cantidad: 1' })).toBeVisible()
  await expect(campo(page)).toHaveValue('')
  // Typed in one go while the dialog is still on its way. Enter must wait behind the digits, or
  // the sale would be charged at 20.00 instead of with 50 received.
  await teclado.pulsar('F2', '5', '0', 'Enter')
  await expect(page.getByText('recibido $50.00')).toBeVisible()
})

test('the power goes out while charging: no sale, or the whole sale once', async ({
  page,
  teclado,
  tienda,
}) => {
  test.slow()
  await abrirCaja(page, teclado)
  await altaProducto(page, teclado)
  const partidas = page.getByRole('listitem')
  // The sales known so far, against which each round tells whether its own was charged before the
  // cut.
  let vendidas = 0
  // From a cut right after the key to one when the sale has probably been written; either outcome
  // is accepted, but nothing in between.
  for (const espera of [0, 20, 40, 80, 160]) {
    await expect(page.getByRole('button', { name: 'Cantidad: 1' })).toBeVisible()
    await teclado.pulsar('F2')
    await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
    await teclado.pulsar('Enter')
    await new Promise(seguir => setTimeout(seguir, espera))
    await tienda.detener('SIGKILL')
    const { ventas, piezas } = leerDisco(tienda)
    expect(ventas.map(venta => venta.items.length)).toEqual(ventas.map(() => 1))
    // Each sale takes one piece from the 24, so a sale without its movement of stock, or the
    // reverse, shows up here.
    expect(piezas).toBe(24 - ventas.length)

    await tienda.reiniciar()
    await page.goto(tienda.direccion)
    await abrirCaja(page, teclado)
    const cobrada = ventas.length > vendidas
    vendidas += Number(cobrada)
    // At most one sale is added to the count in a round. A sale charged twice would make the list
    // longer than that.
    expect(ventas).toHaveLength(vendidas)
    // After a charge the ticket is empty; without one the line must have outlived the cut.
    await expect(partidas).toHaveCount(cobrada ? 0 : 1)
    // Puts the piece back, so that the next round starts with one again as this one did.
    if (cobrada) await teclado.escanear(CODIGO)
  }
})

/** Pairs of figures in it of which one is written over the other. */
const encimadas = (fila: Locator) =>
  fila.evaluate(raiz => {
    const cifras: { texto: string; caja: DOMRect }[] = []
    const textos = document.createTreeWalker(raiz, NodeFilter.SHOW_TEXT)
    while (textos.nextNode()) {
      // A range measures the text itself. The box of its element may be wider or narrower than the
      // figures written in it.
      const tramo = document.createRange()
      tramo.selectNodeContents(textos.currentNode)
      const texto = tramo.toString()
      // Takes texts that are a number and nothing else, such as $1,234.50 or 5999999; names and
      // units are left out.
      if (/^\$?[\d,.]+$/.test(texto)) cifras.push({ texto, caja: tramo.getBoundingClientRect() })
    }
    // Boxes that merely touch at an edge do not count as written over each other.
    const chocan = (a: DOMRect, b: DOMRect) =>
      a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom
    // Compares each figure with those after it, so a pair is reported once and no figure meets
    // itself.
    return cifras.flatMap((una, i) =>
      cifras.slice(i + 1).flatMap(otra => (chocan(una.caja, otra.caja) ? `${una.texto} ${otra.texto}` : [])),
    )
  })

test('a sum is read whole, however long it is', async ({ page, teclado }) => {
  await venderSuelto(page, teclado, 'CABLE DE COBRE', '1234.50')
  await page.getByRole('button', { name: 'Cantidad: 1' }).click()
  // 5,999,999 times 1,234.50 alone is 7,406,998,765.50, so the sums have ten digits before the
  // point.
  await teclado.escribir('5999999')
  await teclado.pulsar('Enter')
  const fila = page.getByRole('listitem').filter({ hasText: 'CABLE DE COBRE' })
  await expect(fila).toContainText('5999999')
  for (const width of [1280, 390]) {
    await page.setViewportSize({ width, height: 844 })
    await expect.poll(() => encimadas(fila)).toEqual([])
    const total = page.getByRole('status').filter({ hasText: /^\$8,\d{3},\d{3},\d{3}\.\d\d$/ })
    // A sum that broke into a second line would be taller than this.
    await expect.poll(async () => (await total.boundingBox())?.height).toBeLessThan(50)
  }
})
