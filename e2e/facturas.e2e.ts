/*
 * Runs invoicing from the till, the customer's tape and the sales history against a cloud server
 * started in the test's own process. Each test makes a business, connects a new device to it and
 * hands over the certificate; nothing can be stamped before that. Because the server lives in the
 * same process, the tests can write customers and products straight into its store, make it fail
 * on purpose and read the stamped invoices back. Numbers run A-1, A-2, A-3 within a test, so the
 * order of the sales matters.
 */
import { randomUUID } from 'node:crypto'
import { expect, type Page, test } from '@playwright/test'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { anotar } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin, nuevoEquipo } from './equipo'
import type { Teclado } from './Teclado'
import { ir, venderSuelto } from './vender'

// A program with a cloud beside it.
test.slow()

/** Invoices name customers as this cloud has them: it keeps their tax data. */
async function negocioConNube() {
  const nube = new ServidorNube({ temple: 'guarda' })
  await nube.escuchar()
  const { negocio } = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Ferretería El Clavo',
  })
  // Writes a row into the cloud's store under this business, without going through the program.
  // The random id is returned so that a test can point to the row later, as the tape of `carlos`
  // does.
  const poner = (tabla: string, campos: Record<string, unknown>) => {
    const id = randomUUID()
    anotar(nube.nube.almacen, negocio, { tabla, id, campos })
    return id
  }
  const valor = JSON.stringify({ nueva_venta: true, historial_ventas: true, cfdi: true, clientes: true })
  // The settings are stored as JSON text inside a row, and have to be there before the device
  // signs in and fetches them.
  poner('configuracion', { clave: 'modulos', valor })
  return { nube, poner }
}

/**
 * Signs in, fills in the issuer's tax data and hands over both files with their password. It
 * returns only when the program says it is ready to invoice, so callers can go straight to
 * selling.
 */
async function entregarCertificado(page: Page, teclado: Teclado) {
  await entrarSinPin(page, 'ana@x.mx', 'secreta123')
  await page.getByRole('button', { name: 'Facturación CFDI' }).click()
  await page.getByLabel('RFC emisor').fill('eku9003173c9')
  await page.getByLabel('Razón social').fill('Escuela Kemper Urgate')
  await page.getByLabel('Código postal fiscal').fill('72000')
  await page.getByLabel('Régimen fiscal').click()
  await page.getByRole('option', { name: /^601/ }).click()
  for (const tipo of ['cer', 'key']) {
    // The wait for the file chooser starts together with the click. Begun after it, the wait could
    // miss a chooser that had already opened.
    const [elector] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('button', { name: `(.${tipo})` }).click(),
    ])
    await elector.setFiles({ name: `csd.${tipo}`, mimeType: '', buffer: Buffer.alloc(900, 1) })
  }
  await page.getByRole('textbox', { name: 'Contraseña del .key' }).fill('Clave1')
  await teclado.pulsar('F2')
  await expect(page.getByText('Listo para facturar')).toBeVisible()
}

/** "Cobrar y facturar", with the exact amount. */
async function cobrarDeContado(page: Page, teclado: Teclado) {
  await teclado.pulsar('Control+F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.pulsar('Enter')
}

/**
 * A locator looks the dialog up anew at each use, so the same call works after the dialog was
 * closed and opened again.
 */
const revision = (page: Page) => page.getByRole('dialog', { name: 'Revisión previa' })

/**
 * Expects the question of whom to invoice to be open already. It ends with the review on screen,
 * so the caller's next F2 goes to the review.
 */
async function paraPublico(page: Page) {
  await page
    .getByRole('dialog', { name: /^¿A quién se factura/ })
    .getByText('Público en general')
    .click()
  await expect(revision(page)).toBeVisible()
}

/**
 * Starts a sale and adds articles by name, one after the other. It types into whatever has focus,
 * which is why it first waits for the search box to have it.
 */
async function agregar(page: Page, teclado: Teclado, ...nombres: string[]) {
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder(/Buscar (artículo|pieza)/)).toBeFocused()
  for (const [i, nombre] of nombres.entries()) {
    await teclado.escribir(nombre)
    const hallados = page.getByRole('list', { name: 'Resultados de búsqueda' })
    // Enter takes a result, so the right one must be listed first; results show names in capitals.
    await expect(hallados.getByText(nombre.toUpperCase())).toBeVisible()
    await teclado.pulsar('Enter')
    // The index starts at 0: after the second name the sale must say "2 art(s)". Waiting for it
    // keeps the next name from being typed too early.
    await expect(page.getByText(`${i + 1} art(s)`)).toBeVisible()
  }
}

test('an owner hands his certificate over, and invoices what he sells at the till, once, though the answer is lost', async ({
  browser,
}) => {
  const { nube } = await negocioConNube()
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  try {
    await entregarCertificado(page, teclado)
    await venderSuelto(page, teclado, 'Clavo de acero', '45.50')
    await cobrarDeContado(page, teclado)
    await paraPublico(page)
    // Set only now, so that it meets the stamping request alone. The cloud does the work once and
    // then cuts the reply, so the device can't know that its invoice exists.
    nube.fallar({ ruta: 'POST /v1/facturas', veces: 1, trasHacer: true, respuesta: 'cortada' })
    await teclado.pulsar('F2')
    await expect(page.getByText(/Factura A-1/)).toBeVisible()
    // A single row proves that asking again brought back the same invoice and didn't stamp a
    // second one.
    expect(nube.nube.almacen.todas('SELECT uuid FROM facturas')).toHaveLength(1)
    await page.getByRole('button', { name: 'Ver factura' }).click()
    await expect(page.getByText('factura_A-1.pdf')).toBeVisible()
    await teclado.pulsar('Escape')
    await ir(page, '/historial-ventas')
    // The customer search finds sales by invoice number too.
    await page.getByPlaceholder('Buscar cliente').fill('A-1')
    await expect(page.getByText(/· Factura A-1 ·/)).toBeVisible()
  } finally {
    await tienda.borrar()
    await nube.cerrar()
  }
})

test('lines of a tape are invoiced together and stay as they are, until their invoice is cancelled', async ({
  browser,
}) => {
  const { nube, poner } = await negocioConNube()
  const carlos = poner('clientes', {
    nombre: 'Carlos',
    nombre_facturacion: 'CARLOS CORTES',
    rfc: 'COSC8001137NA',
    regimen_fiscal: '612',
    codigo_postal_fiscal: '52000',
    uso_cfdi: 'G03',
  })
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  // Opens the choice of lines from the tape's menu. The test needs it twice, because leaving the
  // review with Escape also ends the choice.
  const facturar = async () => {
    await page.getByRole('button', { name: 'Opciones de Otros' }).click()
    await page.getByRole('menuitem', { name: 'Facturar' }).click()
  }
  const menuDe = (renglon: string) => page.getByRole('button', { name: `Más de ${renglon}` }).click()
  try {
    await entregarCertificado(page, teclado)
    await ir(page, `/cobranza/cinta?id=${carlos}`)
    const nuevo = page.getByRole('textbox', { name: /^Nuevo renglón/ })
    // The first line is worth 2 × 150 = 300 and the second 10, so the tape owes 310.
    for (const texto of ['2*150 andamio 5 mar', '10 café 5 mar']) {
      await nuevo.fill(texto)
      await teclado.pulsar('Enter')
      // An empty field tells that the line was taken; filling in the next one sooner could
      // overwrite it.
      await expect(nuevo).toHaveValue('')
    }
    await facturar()
    await page.getByRole('checkbox', { name: /café/ }).click()
    // The lines start ticked, so the click took the coffee out: 310 - 10 = 300 is left to invoice.
    await expect(page.getByText('Facturar 1 renglón · $300.00')).toBeVisible()
    await teclado.pulsar('F2')
    await expect(revision(page)).toBeVisible()
    // Who thinks better of it finds his lines as they were.
    await teclado.pulsar('Escape')
    await facturar()
    // The choice begins afresh with the coffee ticked, so it has to be taken out again.
    await page.getByRole('checkbox', { name: /café/ }).click()
    await teclado.pulsar('F2')
    // A line typed on a tape names no product of the catalogue, so its SAT keys must be captured
    // before it can be stamped.
    await expect(revision(page).getByText('Faltan claves SAT por capturar')).toBeVisible()
    await revision(page).getByRole('button', { name: 'Capturar claves SAT' }).click()
    await expect(page.getByRole('dialog', { name: 'Claves SAT' })).toBeVisible()
    await teclado.escribir('31162000')
    await teclado.pulsar('F2')
    await expect(revision(page).getByText('Validación completa')).toBeVisible()
    await expect(revision(page).getByRole('button', { name: 'Capturar claves SAT' })).toBeHidden()
    await teclado.pulsar('F2')
    await expect(page.getByText(/Factura A-1/)).toBeVisible()
    // Exactly one line carries the mark: the coffee was left out and stays free.
    await expect(page.getByText(/facturado en F-A-1/)).toHaveCount(1)
    // Invoicing doesn't change the debt, which is still 300 + 10.
    await expect(page.getByRole('status').filter({ hasText: '$310.00' })).toBeVisible()

    // It is paid later: what he pays now is told to the tax authority.
    await nuevo.fill('-100 abono')
    await teclado.pulsar('Enter')
    await page.getByRole('button', { name: 'Efectivo' }).click()
    const complemento = page.getByRole('dialog', { name: 'Complemento de pago' })
    // The minus sign made the line a payment, and the method chosen for it decides the form in the
    // complement: cash is 01.
    await expect(complemento).toContainText('Forma de pago: 01 — Efectivo')
    await complemento.getByRole('button', { name: 'Timbrar' }).click()
    await expect(page.getByText('CFDI P timbrado').last()).toBeVisible()

    await menuDe('X 2')
    await page.getByRole('menuitem', { name: 'Cancelar CFDI' }).click()
    await expect(page.getByRole('dialog', { name: 'Cancelar CFDI' })).toBeVisible()
    await teclado.pulsar('F2')
    // Cancelling frees the line. Only then is it asked to be removed, and the dialog that opens is
    // proof enough; nothing is confirmed.
    await expect(page.getByText(/facturado en F-A-1/)).toHaveCount(0)
    await menuDe('X 2')
    await page.getByRole('menuitem', { name: 'Quitar', exact: true }).click()
    await expect(page.getByRole('dialog', { name: 'Quitar renglón' })).toBeVisible()
  } finally {
    await tienda.borrar()
    await nube.cerrar()
  }
})

test('a day of invoices: mixed rates, a typing error, credit with its complement, the general public, one cancelled; all of them read again without network', async ({
  browser,
}) => {
  // Shared by the rows below. They are spread first, so a field named after them wins, as with the
  // product key of CUADERNO.
  const sat = { clave_prod_serv: '50202306', clave_unidad: 'H87', activo: true, costo: 5 }
  const fiscal = { regimen_fiscal: '612', codigo_postal_fiscal: '52000', uso_cfdi: 'G03', credito: 5000 }
  const { nube, poner } = await negocioConNube()
  // The till charges these prices times 1.16, rounded: 15.52 gives 18, 36.21 gives 42 and 30.17
  // gives 35. The totals expected further down rest on that: 18 + 42 + 35 = 95.
  poner('productos', { ...sat, nombre: 'REFRESCO', precio: 15.52, tasa_iva: '16' })
  poner('productos', { ...sat, nombre: 'HUEVO', precio: 36.21, tasa_iva: '0' })
  poner('productos', { ...sat, nombre: 'CUADERNO', precio: 30.17, tasa_iva: 'exento', clave_prod_serv: '' })
  poner('clientes', {
    ...fiscal,
    nombre: 'CARLOS',
    nombre_facturacion: 'CARLOS CORTES',
    rfc: 'COSC8001137NA',
  })
  // This RFC has 12 characters where a person's has 13, so the first invoice stops until it is
  // corrected.
  poner('clientes', { ...fiscal, nombre: 'MARIA', nombre_facturacion: 'MARIA MUÑOZ', rfc: 'MUHI85010AB1' })
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  // Covers actions such as clicks and fills. The `expect` assertions keep their own limit.
  page.setDefaultTimeout(20_000)
  // Types into the customer search that is open and focused at that point, and waits for the name
  // before Enter picks it.
  const elegirCliente = async (nombre: string) => {
    await teclado.escribir(nombre)
    await expect(page.getByText(nombre.toUpperCase()).last()).toBeVisible()
    await teclado.pulsar('Enter')
  }
  try {
    await entregarCertificado(page, teclado)
    // She says who she is after paying, and a digit of her RFC was never typed.
    await agregar(page, teclado, 'refresco', 'huevo', 'cuaderno')
    await cobrarDeContado(page, teclado)
    await page.getByText('Elegir cliente del catálogo').click()
    await elegirCliente('maria')
    await expect(page.getByText(/RFC inválido/)).toBeVisible()
    await teclado.pulsar('Enter')
    // Enter on the error leads to the very field that is wrong.
    await expect(page.getByLabel('RFC', { exact: true })).toBeFocused()
    await page.getByLabel('RFC', { exact: true }).fill('MUHI850101AB1')
    await teclado.pulsar('F2')
    await revision(page).getByRole('button', { name: 'Capturar claves SAT' }).click()
    await expect(page.getByLabel('Clave SAT del producto')).toBeFocused()
    // What fits stands under the field while she types.
    await teclado.escribir('libro')
    await expect(page.getByRole('grid', { name: 'Claves SAT' }).getByText('55101509')).toBeVisible()
    // Enter takes the suggestion and puts its key in the field in place of the word typed.
    await teclado.pulsar('Enter')
    await expect(page.getByLabel('Clave SAT del producto')).toHaveValue('55101509')
    // Escape closes the list, and not what she is filling in.
    await page.getByLabel('Clave SAT del producto').fill('libro')
    await expect(page.getByRole('grid', { name: 'Claves SAT' })).toBeVisible()
    await teclado.pulsar('Escape')
    await expect(page.getByRole('grid', { name: 'Claves SAT' })).toHaveCount(0)
    // All that fits is a press away: the dialog gets lower without that list, and its buttons stay under the mouse.
    await page.getByLabel('Clave SAT del producto').fill('libros')
    await expect(page.getByRole('grid', { name: 'Claves SAT' }).getByText('55101509')).toBeVisible()
    await page.getByRole('button', { name: 'Buscar clave SAT' }).first().click()
    await page.getByRole('dialog', { name: 'Clave SAT del producto' }).getByText('55101509').click()
    await expect(page.getByLabel('Clave SAT del producto')).toHaveValue('55101509')
    await teclado.pulsar('F2')
    await expect(revision(page).getByText(/55101509/)).toBeVisible()
    // F2 has just closed another one: pressed again at once it means nothing here.
    await revision(page).getByRole('button', { name: 'Timbrar CFDI' }).click()
    await expect(page.getByText(/Factura A-1/)).toBeVisible()

    await agregar(page, teclado, 'refresco')
    await teclado.pulsar('F6')
    await elegirCliente('carlos')
    // Sent one after the other: the sale is put on credit first and charged then. The customer has
    // to be chosen before, as the debt is his.
    await teclado.pulsar('F5', 'Control+F2')
    await page.getByRole('button', { name: /^Confirmar crédito/i }).click()
    await page.getByRole('button', { name: /^Más tarde/ }).click()
    // Nothing has been paid yet, so the invoice goes out as PPD, and the payment below needs a
    // complement of its own.
    await expect(revision(page).getByText(/^PPD/)).toBeVisible()
    await teclado.pulsar('F2')
    await expect(page.getByRole('dialog', { name: 'Factura A-2 timbrada' })).toBeVisible()
    // Enter collects nothing as long as nobody said how it was paid.
    await teclado.escribir('10')
    await teclado.pulsar('Enter')
    await expect(page.getByRole('combobox', { name: 'Método de cobro' })).toBeFocused()
    await teclado.pulsar('F2')
    await expect(page.getByText('Elige cómo pagó', { exact: true })).toBeVisible()
    await expect(page.getByRole('combobox', { name: 'Método de cobro' })).toBeFocused()
    await teclado.escribir('efe')
    await teclado.pulsar('Enter', 'F2')
    // Without `exact` the name would also match longer ones that contain it, such as "Timbrar
    // CFDI".
    await page.getByRole('button', { name: 'Timbrar', exact: true }).click()
    await expect(page.getByText('CFDI P timbrado')).toBeVisible()

    await agregar(page, teclado, 'huevo')
    await cobrarDeContado(page, teclado)
    await page.getByText('Elegir cliente del catálogo').click()
    await elegirCliente('carlos')
    // Changing the receiver leads back to the first question, and the sale charged before stays
    // the same one.
    await revision(page).getByRole('button', { name: 'Otro receptor' }).click()
    await paraPublico(page)
    // She can't wait, and comes back for it.
    await teclado.pulsar('Escape')
    await expect(page.getByText(/quedó cobrada; factúrala desde Historial/)).toBeVisible()
    await ir(page, '/historial-ventas')
    await page
      .getByRole('button', { name: /^Más de OFF/ })
      .first()
      .click()
    await page.getByRole('menuitem', { name: 'Facturar' }).click()
    await paraPublico(page)
    await teclado.pulsar('F2')
    await expect(page.getByText('· Factura A-3 ·')).toBeVisible()

    // By rowid the invoices come in the order they were stored, so the three expected objects
    // stand for A-1, A-2 and A-3.
    const timbradas = nube.nube.almacen.todas<{ xml: string }>('SELECT xml FROM facturas ORDER BY rowid')
    // Only the fields named here are compared. The first invoice must keep its three rates apart,
    // and the second has form 99, as the way of paying was still open when it was stamped.
    expect(timbradas.map(({ xml }) => leerCfdiXml(xml))).toMatchObject([
      { total: 95, rfcReceptor: 'MUHI850101AB1', traslados: [{ tasa: 16 }, { tasa: 0 }, { tasa: 'exento' }] },
      { total: 18, metodoPago: 'PPD', formaPago: '99' },
      { total: 42, rfcReceptor: 'XAXX010101000', metodoPago: 'PUE' },
    ])

    const menuDe = async (factura: string) => {
      await ir(page, '/historial-ventas')
      // The receiver's name after the number is optional. The closing dot keeps A-1 from matching
      // a longer number such as A-10.
      await page.getByText(new RegExp(`· Factura ${factura}( a [^·]+)? ·`)).click()
      await page.getByRole('dialog').getByRole('button', { name: 'Más opciones' }).click()
    }
    // Not while a payment of it is stamped.
    await menuDe('A-2')
    await page.getByText('Cancelar CFDI').click()
    // A-2 has the complement stamped above, so the program refuses to cancel it and says what must
    // go first.
    await expect(page.getByText(/complemento timbrado: cancélalos primero/)).toBeVisible()
    await teclado.pulsar('Enter')
    await menuDe('A-3')
    await page.getByText('Cancelar CFDI').click()
    await expect(page.getByRole('dialog', { name: 'Cancelar CFDI' })).toBeVisible()
    await teclado.pulsar('F2')
    await expect(page.getByText('Cancelación enviada')).toBeVisible()

    // From here on the device is alone. The `finally` closes the cloud again, so `cerrar` has to
    // bear a second call.
    await nube.cerrar()
    // It would load itself anew just when the test does.
    await page.goto('about:blank')
    // SIGKILL leaves the program no time to save on its way out, so what it shows next was on disk
    // already.
    await tienda.reiniciar('SIGKILL')
    await page.goto(tienda.direccion)
    // "A-3 cancelada" is looked for as it stands in the history, so this also checks that the
    // cancellation was kept.
    for (const factura of ['A-1', 'A-2', 'A-3 cancelada']) {
      await menuDe(factura)
      await page.getByText('Ver PDF factura (SAT)').click()
      // The file is named by the number alone: the first three characters turn "A-3 cancelada"
      // into "A-3".
      await expect(page.getByText(`factura_${factura.slice(0, 3)}.pdf`)).toBeVisible()
      await teclado.pulsar('Escape')
    }
  } finally {
    // Runs after a failure too, so that no program or data folder is left behind for the next
    // test.
    await tienda.borrar()
    await nube.cerrar()
  }
})
