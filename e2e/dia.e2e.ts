/*
 * Plays one working day at a till, with quotes, mixed payments, credit, a cancelled sale, an
 * expense and a cut, and follows the money to the cent. A second device on the same account, the
 * office, looks on through a cloud inside the test process. It is one long test because every
 * figure rests on the steps before it: changing an amount early on shifts the totals, the cut and
 * what the office sees. The helpers add articles, type a payment and close it, each waiting until
 * the page is ready for the next key.
 */
import { expect as comprobar, type Page, test } from '@playwright/test'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin, nuevoEquipo } from './equipo'
import type { Teclado } from './Teclado'
import type { Tienda } from './Tienda'
import { anotarCliente, ir } from './vender'

/** The wait for a page that starts on a busy machine. */
const expect = comprobar.configure({ timeout: 20_000 })

const LECHE = '7501055300075'
const JABON = '7501055300082'

const tiendas: Tienda[] = []
let nube: ServidorNube
test.beforeEach(async () => {
  nube = new ServidorNube()
  await nube.escuchar()
})
test.afterEach(async () => {
  // Takes the shops out of the list as it goes, so the next test starts with none, and deletes
  // them while their cloud still runs.
  for (const tienda of tiendas.splice(0)) await tienda.borrar()
  await nube.cerrar()
})

const campo = (page: Page) => page.getByPlaceholder('Buscar artículo o kit')
/**
 * Looks only inside the account panel and for the exact text, so the price of a line elsewhere
 * can't pass for the total.
 */
const total = (page: Page, monto: string) =>
  expect(page.locator('.cuenta').getByText(monto, { exact: true }).last()).toBeVisible()

/**
 * The keys of `datos` are the labels of the fields, filled in the order given. It returns once the
 * dialog is gone, so the next keys reach the ticket.
 */
async function alta(page: Page, teclado: Teclado, datos: Record<string, string>) {
  await teclado.pulsar('F4')
  await expect(page.getByRole('dialog', { name: 'Agregar artículo' })).toBeVisible()
  for (const [nombre, valor] of Object.entries(datos)) {
    await teclado.ir(nombre)
    await teclado.escribir(valor)
  }
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

/**
 * Only types what was received and leaves the dialog open, so a second means of payment can be
 * added before `cobrar` confirms. With the empty default nothing is typed.
 */
async function pagar(page: Page, teclado: Teclado, recibido = '') {
  await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
  await teclado.escribir(recibido)
}

async function cobrar(page: Page, teclado: Teclado) {
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByText('Ticket vacío')).toBeVisible()
}

test('a cashier lives a day by keyboard and scanner, and all its figures agree to the cent', async ({
  browser,
}) => {
  test.setTimeout(300_000)
  const [correo, contrasena] = ['ana@x.mx', 'secreta123']
  crearCuenta(nube.nube, { correo, contrasena, negocio: 'Abarrotes Ana', nombre: 'Ana Ruiz' })
  const [caja, oficina] = [await nuevoEquipo(browser, nube.url), await nuevoEquipo(browser, nube.url)]
  tiendas.push(caja.tienda, oficina.tienda)
  for (const { page } of [caja, oficina]) await entrarSinPin(page, correo, contrasena)
  const { page, teclado } = caja

  await teclado.pulsar('Control+4')
  await expect(campo(page)).toBeFocused()
  await alta(page, teclado, {
    Nombre: 'Leche 1 L',
    'Código de barras': LECHE,
    'Precio con IVA': '25.50',
    Existencia: '9',
  })
  // Both articles land on the ticket as they are saved: 25.50 + 37.90 = 63.40.
  await alta(page, teclado, {
    Nombre: 'Jabón',
    'Código de barras': JABON,
    'Precio con IVA': '37.90',
    Existencia: '9',
  })

  // A quote becomes a sale.
  await total(page, '$63.40')
  await teclado.ir('Generar Cotizacion')
  await teclado.pulsar('Enter')
  // Once, before her first one says it to a customer.
  await expect(page.getByRole('dialog', { name: 'Condiciones de tus cotizaciones' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText(/Cotizaci[oó]n (generada|guardada)/)).toBeVisible()
  await teclado.ir('Continuar venta en espera')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: /Continuar en espera/ })).toBeVisible()
  await teclado.pulsar('Enter')
  await total(page, '$63.40')
  await teclado.pulsar('F2')
  await pagar(page, teclado, '100')
  await cobrar(page, teclado)
  // The change: 100 received for 63.40 leaves 36.60.
  await expect(page.getByText('$36.60')).toBeVisible()

  // Two litres less a peso, in cash and by card.
  await teclado.escribir('2*')
  // The "2*" typed before applies to the scan that follows: 2 × 25.50 = 51.00.
  await teclado.escanear(LECHE)
  await total(page, '$51.00')
  await teclado.ir('Descuento')
  await teclado.escribir('1')
  await teclado.pulsar('F2')
  // After the discount 50.00 is due. 20 is given in cash, and the remaining 30.00 goes on the card
  // with F3.
  await pagar(page, teclado, '20')
  await teclado.pulsar('F3')
  await page.getByLabel('28 — Tarjeta de débito').waitFor()
  await teclado.pulsar('Alt+5')
  await teclado.escribir('4321')
  await cobrar(page, teclado)

  // One is taken back later.
  await teclado.escanear(LECHE)
  await total(page, '$25.50')
  await teclado.pulsar('F2')
  await pagar(page, teclado)
  await cobrar(page, teclado)

  // On credit, for somebody new.
  await anotarCliente(page, teclado, 'Doña Lupe')
  await teclado.ir('Crédito otorgado')
  await teclado.escribir('$500')
  await teclado.pulsar('F2')
  await expect(page.getByText('Credito: $500.00')).toBeVisible()
  await teclado.escanear(JABON)
  // Two scans of the same code add up: 2 × 37.90 = 75.80, well within the credit of 500.
  await teclado.escanear(JABON)
  await total(page, '$75.80')
  await teclado.pulsar('F5', 'F2')
  await expect(page.getByRole('dialog', { name: 'VENTA DE CREDITO' })).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByRole('dialog', { name: 'Comprobante de compra a crédito' })).toBeVisible()
  // The next customer is there already: nobody has to answer first.
  await teclado.escanear(JABON)
  await total(page, '$37.90')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Takes the scanned soap off again, so it counts in none of the day's figures.
  await teclado.pulsar('Delete')
  await expect(page.getByText('Ticket vacío')).toBeVisible()

  // She pays twice.
  await teclado.pulsar('F9')
  await teclado.escribir('cobranza')
  await expect(page.getByText('Cobranza y abonos')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Total a recuperar $75.80')).toBeVisible()
  await teclado.pulsar('ArrowDown', 'Enter')
  await expect(page.getByLabel('Monto abono')).toBeFocused()
  await teclado.escribir('30.50')
  // Pressed twice it is one payment.
  await teclado.pulsar('F2', 'F2')
  // 75.80 - 30.50 = 45.30. Had the second F2 counted as well, 14.80 would be left.
  await expect(page.getByText('Liquidar $45.30')).toBeVisible()
  await teclado.ir('Monto abono')
  await teclado.escribir('20')
  await teclado.ir(/^Efectivo$/)
  // The arrow moves on from cash and Space picks the transfer, so these 20 lower the debt to 25.30
  // without adding to the drawer.
  await teclado.pulsar('ArrowRight', 'Space', 'F2')
  await expect(page.getByText('Liquidar $25.30')).toBeVisible()

  await teclado.pulsar('Control+2')
  await expect(page.getByPlaceholder('Buscar cliente, folio')).toBeFocused()
  // Only the plain sale of one litre has this total. The others come to 63.40, 50.00 and 75.80.
  await teclado.escribir('25.50')
  await expect(page.getByText('1 documento', { exact: true })).toBeVisible()
  await teclado.pulsar('ArrowDown', 'Enter')
  await expect(page.getByRole('dialog', { name: /^Venta / })).toBeVisible()
  await teclado.ir('Más opciones')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('menuitem', { name: 'Cancelar venta' })).toBeVisible()
  // End jumps to the last entry of the menu, so this relies on cancelling being the last one.
  await teclado.pulsar('End', 'Enter')
  await expect(page.getByRole('dialog', { name: 'Cancelar venta' })).toContainText('Devuelve $25.50')
  await teclado.pulsar('Enter')
  await expect(page.getByText('Venta cancelada; stock y deuda actualizados')).toBeVisible()

  await teclado.pulsar('Control+1')
  const tarjeta = page.getByRole('button', { name: /Cobrado.* · / })
  // Three documents remain after the cancellation. Cash is 63.40 + 20.00 + 30.50 = 113.90, and
  // with 30.00 by card and 20.00 by transfer 163.90 was collected.
  for (const texto of ['3 doc.', '$163.90', 'A entregar $113.90', 'tarjeta $30.00', 'transf. $20.00'])
    await expect(tarjeta).toContainText(texto)
  await teclado.ir(/^Cobrado · /)
  await teclado.pulsar('Enter')
  // Finds the term by part of its text and takes the value right beside it. Several terms may
  // contain the same words, and then the first one counts.
  const cifra = (nombre: string) => page.locator('dt', { hasText: nombre }).locator('+ dd').first()
  await expect(cifra('A entregar (efectivo)')).toHaveText('$113.90')

  // Ice for 8.50, and not for 850.
  await teclado.ir(/^Gasto$/)
  await teclado.pulsar('Enter')
  await expect(page.getByRole('textbox', { name: 'Monto', exact: true })).toBeFocused()
  await teclado.escribir('850')
  // In a hurry nothing may be saved under the first category.
  await teclado.pulsar('Enter')
  await expect(page.getByRole('combobox', { name: 'Categoría' })).toBeFocused()
  await teclado.escribir('hie')
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Concepto (opcional)')).toBeFocused()
  await teclado.pulsar('Enter')
  const pregunta = page.getByRole('dialog', { name: 'El gasto es mayor que la caja' })
  await expect(pregunta).toContainText('debe haber $113.90 en la caja')
  await expect(pregunta).toContainText('Registrar $850.00')
  // Enter on the question goes back to the amount and doesn't save the 850. The wrong figure is
  // then selected whole, so that 8.50 replaces it.
  await teclado.pulsar('Enter')
  await expect(page.getByRole('textbox', { name: 'Monto', exact: true })).toBeFocused()
  await teclado.pulsar('Control+a')
  await teclado.escribir('8.50')
  await teclado.pulsar('Enter')
  await expect(cifra('Gastos')).toHaveText('-$8.50')
  await expect(page.getByText('Gasto · Hielo')).toBeVisible()

  await teclado.ir('Entregar dinero')
  await teclado.pulsar('Enter')
  // The dialog proposes all that should be in the drawer: 113.90 - 8.50 = 105.40. Handing over 50
  // of it leaves 55.40.
  await expect(page.getByLabel('Monto a entregar')).toHaveValue('105.40')
  await teclado.escribir('50')
  await teclado.pulsar('F2')
  await expect(page.getByRole('dialog', { name: 'Entregar dinero' })).toHaveCount(0)

  // Checked in three places: the page, the dialog of the cut and the printed paper. Cash sales are
  // 63.40 + 50.00 = 113.40 and payments on credit 30.50 + 20.00 = 50.50, together the 163.90
  // collected. The 75.80 sold on credit isn't part of that.
  const esperadas = {
    Contado: '$113.40',
    Crédito: '$75.80',
    Abonos: '$50.50',
    'Real (cobrado)': '$163.90',
    'Con tarjeta': '$30.00',
    'Por transferencia': '$20.00',
    'En efectivo': '$113.90',
    Gastos: '-$8.50',
    Entregado: '-$50.00',
    'A entregar (efectivo)': '$55.40',
  }
  for (const [nombre, monto] of Object.entries(esperadas)) await expect(cifra(nombre)).toHaveText(monto)
  await teclado.ir('Realizar corte')
  await teclado.pulsar('Enter')
  const corte = page.getByRole('dialog', { name: 'Realizar corte' })
  for (const [nombre, monto] of Object.entries(esperadas))
    await expect(corte.locator('dt', { hasText: nombre }).locator('+ dd').first()).toHaveText(monto)
  await teclado.pulsar('Enter')
  const papel = page.getByRole('img', { name: /CORTE DE DINERO/ })
  await expect(papel).toBeVisible()
  // Runs of spaces and line breaks become one space, so a name and its amount can be looked for as
  // one text however the paper is laid out.
  const escrito = (await papel.getAttribute('aria-label'))?.replace(/\s+/g, ' ')
  for (const [nombre, monto] of Object.entries(esperadas)) expect(escrito).toContain(`${nombre} ${monto}`)

  // The next day begins at zero, but for what still lies in the drawer.
  await teclado.pulsar('Escape')
  await expect(cifra('Real (cobrado)')).toHaveText('$0.00')
  await expect(cifra('A entregar (efectivo)')).toHaveText('$55.40')
  await teclado.ir('Entregar dinero')
  await teclado.pulsar('Enter')
  await expect(page.getByLabel('Monto a entregar')).toHaveValue('55.40')
  // What stays for expenses isn't handed over.
  await page.getByLabel('Monto en reserva').fill('5')
  await expect(page.getByLabel('Monto a entregar')).toHaveValue('50.40')
  // Back to no reserve, or 5.00 would stay behind and the drawer wouldn't reach zero.
  await page.getByLabel('Monto en reserva').fill('0')
  await teclado.pulsar('F2')
  await expect(cifra('A entregar (efectivo)')).toHaveText('$0.00')
  await teclado.pulsar('Escape')
  await expect(tarjeta).toContainText('0 doc.')
  await ir(page, '/historial-cortes')
  const cortado = page.getByRole('row').filter({ hasText: 'Corte #1' })
  await expect(cortado).toContainText('$163.90')

  // The office sees the sales, and has a drawer of its own.
  await oficina.teclado.pulsar('Control+2')
  // The sales as sold, credit included: 63.40 + 50.00 + 75.80 = 189.20. The wait is longer because
  // they come through the cloud.
  await expect(oficina.page.getByText('3 ventas · $189.20')).toBeVisible({ timeout: 60_000 })
  await expect(oficina.page.getByText('Debe $25.30')).toBeVisible()
  await oficina.teclado.pulsar('Control+1')
  const enOficina = oficina.page.getByRole('button', { name: /Ventas de hoy · 3 doc\./ })
  await expect(enOficina).toContainText('$189.20')
  // Sales and cuts are shared between the devices but the cash isn't: the office took in nothing,
  // so its own drawer stands at zero.
  await expect(enOficina).toContainText(/Caja de este equipo.*\$0\.00/)
  await ir(oficina.page, '/historial-cortes')
  await expect(oficina.page.getByRole('row').filter({ hasText: 'Corte #1' })).toContainText('$163.90')
})
