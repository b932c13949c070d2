/*
 * Prints labels to a pretended network printer and drawer labels to a preview. A small TCP server
 * collects the bytes the shop sends; its port is entered in the printer settings before anything
 * is printed. The scans then build up quantities per article, and the collected text tells whether
 * the right numbers went out.
 */
import net, { type AddressInfo } from 'node:net'
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

test.use({ surtida: true })

test('a label for each scan comes out of the label printer, and one for each drawer as a document', async ({
  page,
  teclado,
}) => {
  test.slow()
  let impreso = ''
  const impresora = net.createServer(socket => {
    // Data may arrive in several pieces. In latin1 each byte is one character, so joining them
    // can't break a character that was cut in two.
    socket.on('data', parte => {
      impreso += parte.toString('latin1')
    })
  })
  // Port 0 lets the system pick a free one. It is known only once the server listens, hence the
  // wait before `address()` is read.
  await new Promise<void>(listo => impresora.listen(0, '127.0.0.1', listo))

  await expect(page.locator('header').first()).toBeVisible()
  await ir(page, '/modulo-impresoras-bluetooth?pestana=etiquetas')
  await page.getByRole('radio', { name: 'Red' }).focus()
  await teclado.pulsar('Space')
  await teclado.ir(/^IP/)
  await teclado.escribir('127.0.0.1')
  await teclado.pulsar('Tab')
  await teclado.escribir(String((impresora.address() as AddressInfo).port))
  await teclado.pulsar('Enter')

  await ir(page, '/etiquetas')
  const [uno, otro] = articulos
  const cuantas = (nombre: string) =>
    page.getByRole('textbox', { name: `Etiquetas de ${nombre}`, exact: true })
  await expect(page.getByRole('button', { name: /^Imprimir tabla/ })).toBeVisible()
  for (const _ of [1, 2, 3]) await teclado.escanear(uno!.codigoBarras)
  await expect(cuantas(uno!.nombre)).toHaveValue('3')
  // What is typed after a scan is how many of it, and the next scan is one more.
  await teclado.escribir('7')
  await teclado.pulsar('Enter')
  // The 7 typed replaced the 3 scanned, so one more scan gives 8 and not 11.
  await teclado.escanear(uno!.codigoBarras)
  await expect(cuantas(uno!.nombre)).toHaveValue('8')
  // Scanned goods come into view whatever the list was searched for.
  await teclado.pulsar('F3')
  await teclado.escribir(uno!.nombre)
  await expect(page.getByText('1 artículo', { exact: true })).toBeVisible()
  await teclado.escanear(otro!.codigoBarras)
  await expect(cuantas(otro!.nombre)).toBeFocused()
  await teclado.escribir('900')
  await teclado.pulsar('Enter')
  // 500 is the most for one article: the 900 typed is cut down to it.
  await expect(cuantas(otro!.nombre)).toHaveValue('500')
  await teclado.pulsar('Control+p')
  await expect(page.getByText('Impresas 508 etiquetas')).toBeVisible()
  // One PRINT per article carries its quantity, 8 + 500 = 508 labels. The sort makes the order of
  // printing irrelevant, and it goes by text, so "PRINT 500" stands before "PRINT 8".
  expect(impreso.match(/PRINT \d+/g)?.sort()).toEqual(['PRINT 500', 'PRINT 8'])
  impresora.close()

  await ir(page, '/configuracion-etiquetas-gaveta')
  await page.getByRole('button', { name: 'Imprimir / Vista previa de gavetas' }).click()
  await expect(page.getByRole('img', { name: /Pasillo 1, anaquel 1/ }).first()).toBeVisible()
  // A part has moved: its label alone.
  await teclado.pulsar('Escape')
  await page.getByRole('button', { name: 'Solo algunas…' }).click()
  await page.getByRole('gridcell').first().click()
  await page.getByRole('button', { name: 'Imprimir', exact: true }).click()
  // One cell was chosen, so exactly one label may show; more would mean the choice was ignored.
  await expect(page.getByRole('img', { name: /Pasillo \d+, anaquel/ })).toHaveCount(1)
})
