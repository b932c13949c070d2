/*
 * Drives the supplier pages in a stocked shop: an order made up of what runs short, and goods
 * received from an XML invoice. The first test kills the host halfway and looks for the ticked
 * order after a restart. The second builds its invoice from the shop's own articles, so that the
 * codes match, then reads the same file twice and cancels the receipt.
 */
import { expect as comprobar, test } from './prueba'
import { articulos } from './surtir'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('what runs short is ordered, ticked off and kept through a power cut, without the mouse', async ({
  page,
  teclado,
  tienda,
}) => {
  await ir(page, '/pedidos-proveedor')
  await expect(page.getByText('Surtido semanal')).toBeVisible()
  await teclado.pulsar('F4')
  await expect(page.getByLabel('Título (opcional)')).toBeFocused()
  await teclado.escribir('Surtido del lunes')
  await teclado.pulsar('Enter')
  await expect(page.getByRole('checkbox', { name: 'Toda la lista' })).toBeVisible()
  await teclado.pulsar('F4')
  const faltantes = page.getByRole('dialog', { name: 'Agregar faltantes' })
  await expect(faltantes).toBeVisible()
  // Counted while the dialog is still open, because the later checks are built from it: with 5
  // boxes the order reads 0/5 first and 5/5 once all are ticked.
  const cuantos = await faltantes.getByRole('checkbox').count()
  await teclado.pulsar('F2')
  const grupo = page.getByText('palomeados')
  await expect(grupo).toContainText(`0/${cuantos}`)

  await expect(page.getByPlaceholder('Buscar o escanear artículo')).toBeFocused()
  await teclado.ir(/^Toda la lista/)
  await teclado.pulsar('Space')
  await expect(grupo).toContainText(`${cuantos}/${cuantos}`)
  // SIGKILL can't be caught, so the host gets no chance to write anything on its way out. What is
  // found afterwards was on the disk before.
  await tienda.reiniciar('SIGKILL')
  await page.goto(tienda.direccion)
  await ir(page, '/pedidos-proveedor')
  await expect(page.getByText('Surtido del lunes')).toBeVisible()
  await expect(page.getByText(`${cuantos}/${cuantos}`, { exact: true })).toBeVisible()
})

test('a supplier’s invoice is in the stock without a word typed, and not a second time', async ({
  page,
  teclado,
}) => {
  // Articles without a barcode are left out: the code stands in the invoice and is scanned later
  // on.
  const conocidos = articulos.filter(({ codigoBarras }) => codigoBarras).slice(0, 2)
  // A double quote in a name would end the attribute early, hence the replacement.
  const conceptos = conocidos.map(
    ({ codigoBarras, nombre, precioCompra }) =>
      `<cfdi:Concepto NoIdentificacion="${codigoBarras}" Cantidad="4" ClaveUnidad="H87" Descripcion="${nombre.replaceAll('"', '&quot;')}" ValorUnitario="${precioCompra}" Importe="${4 * precioCompra}"/>`,
  )
  // Has to agree with the lines: costs of 10 and 25 give 4 × 35 = 140.
  const total = 4 * conocidos.reduce((suma, { precioCompra }) => suma + precioCompra, 0)
  const factura = {
    name: 'factura.xml',
    mimeType: 'text/xml',
    buffer: Buffer.from(
      `<cfdi:Comprobante xmlns:cfdi="http://www.sat.gob.mx/cfd/4" Version="4.0" Folio="9" Fecha="2026-01-05T10:20:00" Total="${total}" TipoDeComprobante="I"><cfdi:Emisor Rfc="DNO010101AA1" Nombre="DEL NORTE"/><cfdi:Conceptos>${conceptos.join('')}</cfdi:Conceptos><cfdi:Complemento><tfd:TimbreFiscalDigital xmlns:tfd="http://www.sat.gob.mx/TimbreFiscalDigital" UUID="5E0A0C7B-3D7E-4D9A-9B43-0C9C6E1B7A11"/></cfdi:Complemento></cfdi:Comprobante>`,
    ),
  }
  // The supplier gets the same RFC as the issuer in the invoice, before that is read.
  await ir(page, '/agregar-proveedor')
  await expect(page.getByLabel('Nombre del proveedor')).toBeFocused()
  await teclado.escribir('DEL NORTE')
  await teclado.ir('RFC (opcional)')
  await teclado.escribir('DNO010101AA1')
  await teclado.pulsar('F2')
  await expect(page.getByLabel('Nombre del proveedor')).toBeHidden()

  // Called twice with the same bytes, and so with the same UUID: the first call gives a receipt,
  // the second must be recognised as a repetition.
  const leer = async () => {
    await ir(page, '/ingreso-mercancia')
    // The wait for the file chooser starts before the click; the other way round the event could
    // pass unheard.
    const [elegir] = await Promise.all([
      page.waitForEvent('filechooser'),
      page.getByRole('button', { name: 'Archivo (PDF/XML/imagen)' }).click(),
    ])
    await elegir.setFiles(factura)
    await expect(page.getByText('Revisar precarga')).toBeVisible()
  }
  await leer()
  await expect(page.getByText('Todo listo')).toBeVisible()
  await teclado.escanear(conocidos[0]!.codigoBarras)
  await expect(page.getByText('El documento trae 4')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('2 línea(s) agregadas')).toBeVisible()
  await teclado.pulsar('F2')
  await expect(page.getByText('Detalle de ingreso')).toBeVisible()
  await expect(page.getByText('Cant: 4')).toHaveCount(2)
  await leer()
  await expect(page.getByText('Esta factura (folio fiscal) ya se capturó')).toBeVisible()

  // It was another shop's delivery.
  await page.getByRole('button', { name: 'Ver ingreso' }).click()
  await page.getByRole('button', { name: 'Cancelar ingreso' }).click()
  // Two lines of 4 pieces each make the 8 that leave the stock again.
  await expect(page.getByText('Se quitan 8 piezas')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('Ingreso cancelado')).toBeVisible()
})
