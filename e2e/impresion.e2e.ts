/*
 * Follows a ticket after the sale: to a network printer, to the screen or to a chat. The printer
 * is a small TCP server inside the test that keeps what each connection sends as one job, so the
 * bytes can be looked at and the jobs counted. The other tests have no printer that answers and
 * check what the user is told and offered instead.
 */
import net, { type AddressInfo } from 'node:net'
import { expect as comprobar, test } from './prueba'
import { ir, vender } from './vender'

/** The wait for a page that starts on a busy machine. */
const expect = comprobar.configure({ timeout: 20_000 })

test('a sale comes out of the network printer that was chosen with the keyboard', async ({
  page,
  teclado,
}) => {
  test.slow()
  const trabajos: Buffer[] = []
  // Data may come in several parts, so they are joined when the sender ends. A connection that
  // sends nothing is no job and doesn't disturb the count.
  const impresora = net.createServer(socket => {
    const partes: Buffer[] = []
    socket.on('data', parte => partes.push(parte))
    socket.on('end', () => partes.length && trabajos.push(Buffer.concat(partes)))
  })
  // Port 0 lets the system pick a free one. It is known only once the server listens, which is why
  // this is awaited before the port is typed in below.
  await new Promise<void>(listo => impresora.listen(0, '127.0.0.1', listo))

  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/modulo-impresoras-bluetooth')
  await expect(page.getByRole('heading', { name: 'Impresoras' })).toBeVisible()
  await page.getByRole('radio', { name: 'Red' }).focus()
  await teclado.pulsar('Space')
  await expect(page.getByRole('radio', { name: 'Red' })).toBeChecked()
  await teclado.ir(/^IP/)
  await teclado.escribir('127.0.0.1')
  await teclado.pulsar('Tab')
  await teclado.escribir(String((impresora.address() as AddressInfo).port))
  await teclado.pulsar('Enter')

  await vender(page, teclado)
  // The job arrives on its own time after the sale, so the count is asked for repeatedly.
  await expect.poll(() => trabajos.length).toBe(1)
  const [ticket] = trabajos
  // Both ends are compared, so a ticket that was cut off on the way would be noticed.
  expect(ticket!.subarray(0, 2)).toEqual(Buffer.from([27, 64]))
  expect(ticket!.subarray(-4)).toEqual(Buffer.from([29, 86, 66, 0]))

  // Whoever looks at it prints it again with one key.
  await page.getByRole('button', { name: 'Ver ticket', exact: true }).click()
  await expect(page.getByRole('img', { name: /TICKET VENTA/ })).toBeVisible()
  await teclado.pulsar('F2')
  await expect.poll(() => trabajos.length).toBe(2)
  impresora.close()
})

test('a press counts for its button, also where the page moves as the field is left', async ({ page }) => {
  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/modulo-impresoras-bluetooth')
  // `force` skips the check whether the input itself can be hit, which fails where something else
  // is drawn over it.
  await page.getByRole('radio', { name: 'Red' }).check({ force: true })
  // With an address the page no longer says that there is no printer yet.
  await page.getByLabel('IP').fill('127.0.0.1')
  await page.getByRole('button', { name: 'Probar conexión' }).click()
  await expect(page.getByText(/No responde 127\.0\.0\.1/)).toBeVisible()
})

test('without a printer a sale is told once where tickets come from, and opens its own', async ({
  page,
  teclado,
}) => {
  test.slow()
  await expect(page.locator('header').first()).toBeVisible()
  await vender(page, teclado)
  await page.getByRole('button', { name: 'Opciones', exact: true }).click()
  await page.getByText('Ver el ticket').click()
  const hoja = page.getByRole('img', { name: /TICKET VENTA/ })
  // The ticket is a picture, and its accessible name carries the text: 2 at 45.50 make 91.00.
  await expect(hoja).toHaveAccessibleName(/CLAVO DE ACERO 2 \$45\.50 \$91\.00/)
  await teclado.pulsar('Escape')
  await vender(page, teclado)
  await expect(page.getByText(/Venta guardada/)).toBeVisible()
  // Looked for after the sale is reported as saved; earlier, the notice would be missing in any
  // case.
  await expect(page.getByText('Ticket sin imprimir')).toHaveCount(0)

  // Who asks for it himself gets an answer each time.
  await ir(page, '/historial-ventas')
  // Opens the menu of the first sale in the list and picks the entry with exactly that purpose, so
  // it can be called again once the last dialog is closed.
  const pedir = async (accion: string) => {
    await page
      .getByRole('button', { name: /^Más de OFF/ })
      .first()
      .click()
    await page.getByRole('menuitem', { name: accion }).click()
  }
  // Twice, because the second request must get the same dialog as the first.
  for (const _ of [1, 2]) {
    await pedir('Imprimir venta…')
    await page.getByText(/^Ticket \d\d mm/).click()
    await expect(page.getByRole('dialog').getByText('Ver el ticket')).toBeVisible()
    await teclado.pulsar('Escape')
  }

  // A browser that can't hand files to a chat saves them, and opens it.
  await page.context().route('https://web.whatsapp.com/**', ruta => ruta.fulfill({ body: 'chat' }))
  // Both waits start together with the click that causes them, or a quick download could be
  // missed.
  const [descarga] = await Promise.all([
    page.waitForEvent('download'),
    pedir('Enviar comprobante por WhatsApp'),
  ])
  await expect(page.getByText(`Se guardó ${descarga.suggestedFilename()}`)).toBeVisible()
  // The chat opens as a page of its own. The route above is set on the context because one set on
  // `page` wouldn't reach it, and the test would depend on the network.
  const [chat] = await Promise.all([
    page.waitForEvent('popup'),
    page.getByRole('button', { name: 'Abrir el chat', exact: true }).click(),
  ])
  expect(chat.url()).toBe('https://web.whatsapp.com/')
})
