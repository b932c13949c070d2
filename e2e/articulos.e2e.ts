/*
 * Fills the shop with products, typed one by one or read from a price list, and then arranges,
 * lists and prices them. The tests of lists share two helpers, one that hands a file to the import
 * page and one that takes the last import back. The later groups start from a shop that already
 * has products. Much of it is done with keys alone, so the place of the cursor is checked before
 * something is typed: a key pressed too early would land in the wrong field.
 */
import type { Page } from '@playwright/test'
import { expect, test } from './prueba'
import type { Teclado } from './Teclado'
import { ir } from './vender'

/**
 * Returns as soon as the file is handed over, so the caller has to wait for the page to have read
 * it. The first of the lines holds the names of the columns.
 */
async function elegirLista(page: Page, teclado: Teclado, lineas: readonly string[]) {
  await expect(page.locator('header').first()).toBeVisible()
  // Asked for early: the browser takes a moment to hand its file window over.
  const eleccion = page.waitForEvent('filechooser')
  await ir(page, '/importar-productos')
  await expect(page.getByRole('button', { name: 'Elegir archivo (Excel o CSV)' })).toBeVisible()
  await teclado.pulsar('F3')
  const buffer = Buffer.from(lineas.join('\n'))
  await (await eleccion).setFiles({ name: 'lista.csv', mimeType: 'text/csv', buffer })
}

test('twenty products are entered in a row without a mouse', async ({ page, teclado }) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/agregar-articulo')
  // Numbers from 10 to 29 have two digits each, so every barcode comes out 13 digits long and
  // different from the rest.
  for (let n = 10; n < 30; n++) {
    // The cursor comes back here once the form is ready for another product; typing sooner could
    // mix two of them.
    await expect(page.getByLabel('Nombre')).toBeFocused()
    await teclado.escribir(`Clavo de ${n} mm`)
    await teclado.pulsar('Enter')
    await teclado.escanear(`75010553000${n}`)
    // The scan moves on to the price by itself, so no Enter is pressed after it.
    expect(await teclado.enfocado()).toContain('Precio')
    await teclado.escribir(`${n}.50`)
    await teclado.pulsar('Enter')
    await teclado.escribir('12')
    await teclado.pulsar('F2')
    await expect(page.getByText(`Producto Clavo de ${n} mm guardado en este equipo.`)).toBeVisible()
  }
  await ir(page, '/listar-articulos')
  const productos = page.getByRole('grid', { name: 'Artículos' })
  // This attribute tells of all rows, also of those that a long grid hasn't drawn, so it is the
  // one to compare with the 20 entered.
  await expect(productos).toHaveAttribute('aria-rowcount', '20')
  // Twelve at a glance.
  await expect(productos.getByRole('gridcell').nth(11)).toBeInViewport({ ratio: 1 })
})

/** Products go at all tills: that is asked first. */
async function deshacer(page: Page) {
  await page.getByRole('button', { name: 'Deshacer última' }).click()
  // The search is kept to the dialog, because "Deshacer" is also part of the name of the button
  // that opened it.
  const pregunta = page.getByRole('dialog', { name: 'Deshacer última importación' })
  await pregunta.getByRole('button', { name: 'Deshacer' }).click()
}

test('a price list of another program comes in after a look at it, and goes again', async ({
  page,
  teclado,
}) => {
  // The quotes keep the comma of 1,250.00 inside one field. The second product has no name, and
  // since the column names are row 1, it is reported as row 3.
  await elegirLista(page, teclado, [
    'Código,Descripción,Cuánto vale,Inventario',
    '7501,Martillo,"1,250.00",3',
    '7502,,5,1',
  ])
  await expect(page.getByText('Fila 3: Falta el nombre')).toBeVisible()
  // Only the user knows what he called so.
  await expect(page.getByText('Ninguna columna dice el precio de venta')).toBeVisible()
  await page.getByRole('button', { name: /Columnas del archivo/ }).press('Enter')
  await page.getByRole('combobox', { name: 'Qué es Cuánto vale' }).press('Enter')
  await teclado.escribir('precio de v')
  await teclado.pulsar('Enter')
  await expect(page.getByText('7501 · $1,250.00 c/IVA · stock 3')).toBeVisible()
  await teclado.pulsar('F2')
  // The row without a name is left out and doesn't hold up the other, so one product is created
  // and one change is undone later.
  await expect(page.getByText('Creados 1, actualizados 0')).toBeVisible()
  await teclado.pulsar('Enter')
  const productos = page.getByRole('grid', { name: 'Artículos' })
  await expect(productos).toContainText('$1,250.00')
  await ir(page, '/importar-productos')
  await deshacer(page)
  await expect(page.getByText('Se revirtió 1 cambio')).toBeVisible()
})

test('a long price list that a power cut ended half-way is taken back whole', async ({
  page,
  teclado,
  tienda,
}) => {
  // So many rows keep the import busy long enough to be cut in the middle. The row number is
  // filled up to eight digits, so 7 becomes 00000007 and each barcode is different and 13 digits
  // long.
  const filas = Array.from({ length: 20_000 }, (_, i) => `Clavo ${i},75010${String(i).padStart(8, '0')},3`)
  await elegirLista(page, teclado, ['Nombre,Código de barras,Existencia', ...filas])
  await expect(page.getByText('20,000 filas listas')).toBeVisible()
  await teclado.pulsar('F2')
  // The count shown must not begin with a 0, so the cut comes after some rows have gone in.
  await expect(page.getByText(/Importando… [1-9]/)).toBeVisible()
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/listar-articulos')
  const productos = page.getByRole('grid', { name: 'Artículos' })
  // Part of the list has to be there after the cut, or the undoing below would prove nothing.
  await expect(productos).toContainText('Clavo')
  await ir(page, '/importar-productos')
  await deshacer(page)
  // How many there are depends on where the cut fell, so one or several are accepted.
  await expect(page.getByText(/Se revirti(ó|eron) \d+ cambio/)).toBeVisible()
  await teclado.pulsar('Enter')
  // The broken import was the only one, so nothing may be left to take back.
  await expect(page.getByRole('button', { name: 'Deshacer última' })).toHaveCount(0)
  await ir(page, '/listar-articulos')
  await expect(page.getByText('Clavo')).toHaveCount(0)
})

test.describe('in a shop with products', () => {
  test.use({ surtida: true })

  test('departments that products name are there, and tags stay where keys and mouse have put them', async ({
    page,
    teclado,
    tienda,
  }) => {
    await expect(page.locator('header').first()).toBeVisible()
    await ir(page, '/etiquetas-articulos')
    const arbol = page.getByRole('grid', { name: 'Departamentos, grupos y etiquetas' })
    const fila = (nombre: string) => arbol.getByRole('gridcell', { name: nombre, exact: true })
    // Gives the names from top to bottom as they are drawn, so rows inside a closed branch don't
    // appear.
    const orden = () =>
      arbol.getByRole('gridcell').evaluateAll(filas => filas.map(f => f.getAttribute('aria-label')))

    // The shop's products name their departments; that is all there is.
    await expect(fila('Ferretería')).toBeVisible()
    // The new entry goes under the row that has the cursor, so that row must already be visible:
    // groups are added before their tags. With "que" given, a dialog first asks what kind of entry
    // it is to be.
    const agregar = async (lugar: string, que: string | undefined, nombre: string) => {
      await fila(lugar).focus()
      await teclado.pulsar('+')
      if (que) {
        await expect(page.getByRole('dialog', { name: `Agregar en ${lugar}` })).toBeVisible()
        await page.getByRole('button', { name: que, exact: true }).press('Enter')
      }
      await expect(page.getByRole('dialog').getByRole('textbox').first()).toBeFocused()
      await teclado.escribir(nombre)
      await teclado.pulsar('Enter')
      await expect(fila(nombre)).toBeVisible()
      // Until the dialog is gone, the "+" for the next entry could be typed into it.
      await expect(page.getByRole('dialog')).toHaveCount(0)
    }
    await agregar('Ferretería', 'Grupo', 'Acabado')
    await agregar('Ferretería', 'Grupo', 'Medida')
    await agregar('Acabado', 'Etiqueta', 'Galvanizado')
    await agregar('Acabado', 'Etiqueta', 'Media pulgada')
    await agregar('Acabado', 'Etiqueta', 'Una pulgada')

    // One tag is moved with the mouse and the other with keys, and both must end up in the same
    // group.
    await fila('Media pulgada').dragTo(fila('Medida'))
    await expect(page.getByText('«Media pulgada» movida a Medida')).toBeVisible()
    await fila('Una pulgada').focus()
    await teclado.pulsar('m')
    // The cursor already stands on this group when the list of places opens, so Enter alone
    // chooses it.
    await expect(page.getByRole('button', { name: 'Ferretería › Medida' })).toBeFocused()
    await teclado.pulsar('Enter')
    await expect(page.getByText('«Una pulgada» movida a Medida')).toBeVisible()

    await tienda.reiniciar()
    await page.goto(tienda.direccion)
    await ir(page, '/etiquetas-articulos')
    await expect(fila('Refacciones')).toBeVisible()
    // After a restart the branches have to be opened, or the tags would be missing from the order
    // read next.
    await page.getByRole('button', { name: 'Expandir todo' }).click()
    await expect(fila('Una pulgada')).toBeVisible()
    // Acabado keeps just the tag that wasn't moved, and the two others stand under Medida in the
    // order in which they came.
    expect(await orden()).toEqual([
      'Todos los departamentos',
      'Abarrotes',
      'Ferretería',
      'Acabado',
      'Galvanizado',
      'Medida',
      'Media pulgada',
      'Una pulgada',
      'Refacciones',
    ])
  })

  test('on the small monitor of a till each row shows its whole SKU', async ({ page }) => {
    await page.setViewportSize({ width: 1024, height: 768 })
    await expect(page.locator('header').first()).toBeVisible()
    await ir(page, '/listar-articulos')
    const claves = page.getByRole('article').getByText(/^SKU: /)
    // Reading all the cells at once doesn't wait for them, and a list still empty would pass as
    // one with nothing cut off.
    await expect(claves.first()).toBeVisible()
    // Text wider than its box is cut off. Those that fit give an empty array and drop out, so a
    // failure names the very SKUs that are cut.
    const cortadas = await claves.evaluateAll(todas =>
      todas.flatMap(una => (una.scrollWidth > una.clientWidth ? una.textContent : [])),
    )
    expect(cortadas).toEqual([])
  })
})

test.describe('in the morning', () => {
  test.use({ surtida: true })

  test('a new kit is named while its page still reads the others', async ({ page, teclado }) => {
    await expect(page.locator('header').first()).toBeVisible()
    await ir(page, '/kits-ventas')
    await expect(page.getByPlaceholder('Buscar nombre o SKU')).toBeFocused()
    await teclado.pulsar('F4')
    // With 50 milliseconds between keys the eight letters take about 0.4 seconds, so a page that
    // redraws meanwhile would lose some of them or the cursor.
    await page.keyboard.type('Despensa', { delay: 50 })
    await expect(page.getByLabel('Nombre del kit *')).toHaveValue('Despensa')
  })

  test('new prices are typed down the column, beyond what is in view, and saved at once', async ({
    page,
    teclado,
  }) => {
    await expect(page.locator('header').first()).toBeVisible()
    await ir(page, '/precios-dia')
    await expect(page.getByPlaceholder('Buscar nombre, SKU o PLU')).toBeFocused()
    await expect(page.getByText('60 artículos')).toBeVisible()
    await teclado.pulsar('Enter')
    const nombres = new Set<string>()
    for (let n = 1; n <= 30; n++) {
      // Enter takes a moment to reach the next row. Until then the name is one the set already
      // has, its size stays one short, and the check is tried again. A cursor that stuck or went
      // back would never reach the new size.
      await expect(async () => {
        const nombre = await teclado.enfocado()
        expect(nombre).toMatch(/^Precio de /)
        expect(nombres.add(nombre).size).toBe(n)
      }).toPass()
      // The prices run from 5,011 in the first row to 5,040 in the thirtieth, so each row has its
      // own.
      await teclado.escribir(`5,0${n + 10}`)
      await teclado.pulsar('Enter')
    }
    await teclado.pulsar('F2')
    await expect(page.getByText('30 artículos con precio nuevo')).toBeVisible()
    await page.reload()
    // A set keeps the order in which names were added, so this is the first row, with the price
    // typed there. After the reload it can't be left over from the typing.
    await expect(page.getByLabel([...nombres][0]!)).toHaveValue('5,011.00')
  })
})
