/*
 * Sells by weight against a scale that is played by a small TCP server in the test process. The
 * program connects to it as to one on the network, and the tests change the frame it repeats to
 * put goods on or take them off. The ordinary till, with its weighing dialog, and the quick sale,
 * which takes weights by itself, are both tried. The other tests read printed labels through the
 * scanner, and scan an article while kilos are being typed.
 */
import net, { type AddressInfo } from 'node:net'
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })

/** A scale on the network that says what lies on it, over and over. */
async function ponerBascula() {
  // The open connections are kept because closing a server only stops new ones; cerrar has to end
  // these one by one.
  const lineas = new Set<net.Socket>()
  const servidor = net.createServer(socket => {
    lineas.add(socket)
    // A socket error without a listener would be thrown and end the test process, for instance
    // when the page drops the connection during a write.
    socket.on('error', () => {}).on('close', () => lineas.delete(socket))
  })
  // Port 0 lets the system choose a free one, so tests that run at the same time don't meet. The
  // number is known only once it listens, hence the wait.
  await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo))
  let trama = 'ST,GS,+0.000kg'
  const reloj = setInterval(() => {
    // Whoever is connected gets the current frame every 50 ms. A new weight is therefore not sent
    // at once but at the next tick, and the tests wait for it on screen before they go on.
    for (const linea of lineas) linea.write(`${trama}\r\n`)
  }, 50)
  return {
    puerto: String((servidor.address() as AddressInfo).port),
    pesar: (nueva: string) => {
      trama = nueva
    },
    cerrar: () => {
      clearInterval(reloj)
      for (const linea of lineas) linea.destroy()
      servidor.close()
    },
  }
}

test('what lies on the scale is sold with one key, without its box and never twice', async ({
  page,
  teclado,
}) => {
  test.slow()
  const bascula = await ponerBascula()
  await ir(page, '/agregar-articulo')
  await page.getByLabel('Nombre').first().fill('JITOMATE')
  await page.getByLabel(/^Precio con IVA/).fill('30')
  await page.getByRole('combobox', { name: 'Unidad' }).click()
  await page.getByRole('option', { name: 'KG' }).click()
  await teclado.pulsar('Control+s')
  await expect(page.getByText('Producto JITOMATE guardado')).toBeVisible()

  await ir(page, '/configuracion-bascula')
  await page.getByRole('combobox', { name: 'Tipo de conexión' }).click()
  await page.getByRole('option', { name: 'Red (IP)' }).click()
  await page.getByLabel('IP de la báscula').fill('127.0.0.1')
  await page.getByLabel('Puerto', { exact: true }).fill(bascula.puerto)
  await page.getByRole('button', { name: 'Probar conexión' }).click()
  await expect(page.getByText('Conectada')).toBeVisible()
  // Frames that begin with ST are taken as settled, those with US as still moving. This one is the
  // empty box, whose 0.350 kg is then stored as its tare.
  bascula.pesar('ST,GS,+0.350kg')
  await page.getByLabel('Envase').fill('Caja')
  await expect(page.getByText('0.350 kg')).toBeVisible()
  await page.getByRole('button', { name: 'Tomar de la báscula' }).click()
  await page.getByRole('button', { name: 'Agregar envase' }).click()
  await teclado.pulsar('F2')
  await expect(page.getByText('Configuración guardada en este equipo.')).toBeVisible()

  bascula.pesar('US,GS,+1.100kg')
  await ir(page, '/crear-venta')
  const hallado = page.getByRole('list', { name: 'Resultados de búsqueda' }).getByText('JITOMATE')
  await page.getByPlaceholder('Buscar artículo').fill('jitomate')
  await expect(hallado).toBeVisible()
  await teclado.pulsar('Enter')
  const pesar = page.getByRole('dialog', { name: 'JITOMATE' })
  await expect(pesar.getByText('Moviendo')).toBeVisible()
  // The weight is still moving, so Enter must sell nothing and say why.
  await teclado.pulsar('Enter')
  await expect(pesar.getByText('Espera a que el peso esté estable.')).toBeVisible()
  bascula.pesar('ST,GS,+1.350kg')
  await pesar.getByRole('button', { name: 'Caja' }).click()
  // 1.350 kg less the box of 0.350 kg leaves 1.000 kg, at 30 a kilo.
  await expect(pesar.getByText('$30.00')).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(page.getByText('1.000 kg de JITOMATE agregado')).toBeVisible()

  await page.getByPlaceholder('Buscar artículo').fill('jitomate')
  await expect(hallado).toBeVisible()
  await teclado.pulsar('Enter')
  await expect(pesar).toBeVisible()
  // The load has not been lifted since it was sold. Enter would sell it a second time, so it is
  // refused until a weight is typed by hand.
  await teclado.pulsar('Enter')
  await expect(pesar.getByText(/ya se anotó/)).toBeVisible()
  // What is finer than a gram costs nothing: no ticket could tell it.
  await teclado.escribir('0.5004')
  await teclado.pulsar('Enter')
  await expect(page.getByText('0.500 kg de JITOMATE agregado')).toBeVisible()
  // 30.00 for the first kilo and 15.00 for 0.500 kg. The 0.0004 kg beyond the gram add nothing.
  await expect(page.getByText('$45.00').first()).toBeVisible()
  bascula.cerrar()
})

test.describe('where goods are sold loose', () => {
  test.use({ surtida: true })
  test('the quick sale takes each bag from the scale by itself, and what is added to it', async ({
    page,
    teclado,
  }) => {
    test.slow()
    const bascula = await ponerBascula()
    await expect(page.locator('header').first()).toBeVisible()
    await ir(page, '/agregar-articulo')
    await page.getByLabel('Nombre').first().fill('JITOMATE')
    await page.getByRole('combobox', { name: 'Unidad', exact: true }).click()
    await page.getByRole('option', { name: 'KG' }).click()
    await page.getByLabel('Precio por kilo con IVA').fill('30')
    await teclado.pulsar('Control+s')
    await expect(page.getByText('Producto JITOMATE guardado')).toBeVisible()
    await ir(page, '/configuracion-bascula')
    await page.getByRole('combobox', { name: 'Tipo de conexión' }).click()
    await page.getByRole('option', { name: 'Red (IP)' }).click()
    await page.getByLabel('IP de la báscula').fill('127.0.0.1')
    await page.getByLabel('Puerto', { exact: true }).fill(bascula.puerto)
    await teclado.pulsar('F2')
    await expect(page.getByText('Configuración guardada en este equipo.')).toBeVisible()

    await ir(page, '/venta-rapida')
    // The empty scale must have been read before a product is chosen, so that the load which
    // follows counts as a new one.
    await expect(page.getByText('Peso: 0.000 kg estable')).toBeVisible()
    const total = page.locator('.cierre output').last()
    await page.getByRole('button', { name: /^JITOMATE/, pressed: false }).click()
    await expect(page.getByText('Pon JITOMATE en la báscula')).toBeVisible()
    bascula.pesar('ST,GS,+1.000kg')
    await expect(total).toHaveText('$30.00')
    bascula.pesar('ST,GS,+1.010kg')
    await expect(page.getByText('Peso: 1.010 kg')).toBeVisible()
    bascula.pesar('ST,GS,+1.500kg')
    // More on the same load corrects its line instead of adding one: 1.5 kg at 30 make 45.00, not
    // 30.00 and 45.00 together.
    await expect(total).toHaveText('$45.00')
    bascula.pesar('ST,GS,+0.000kg')
    // The zero has to be seen on screen. Were it overwritten before a tick sent it, the next
    // weight would look like a change of the same load.
    await expect(page.getByText('Peso: 0.000 kg')).toBeVisible()
    // The next load may be onions: it is named, and waits for one key.
    bascula.pesar('ST,GS,+0.500kg')
    await expect(page.getByRole('button', { name: 'Otra vez JITOMATE, 0.5 kg, $15.00' })).toBeVisible()
    // Until the key is pressed the named load is an offer, and the total stays as it was.
    await expect(total).toHaveText('$45.00')
    await teclado.pulsar('Enter')
    await expect(total).toHaveText('$60.00')
    await page.getByRole('button', { name: 'Importe' }).click()
    await teclado.escribir('25')
    await teclado.pulsar('Enter')
    // The amount takes the place of the last bag: 60.00 less its 15.00, plus 25.00, gives 70.00
    // and not 85.00.
    await expect(total).toHaveText('$70.00')
    bascula.cerrar()
    await expect(page.getByText(/^Báscula sin señal\./)).toBeVisible()
  })

  test('a label of the scale is tried with the scanner, and tells what the bag costs', async ({
    page,
    teclado,
  }) => {
    await ir(page, '/agregar-articulo')
    await page.getByLabel('Nombre').first().fill('QUESO')
    await page.getByRole('combobox', { name: 'Unidad', exact: true }).click()
    await page.getByRole('option', { name: 'KG' }).click()
    await page.getByLabel('Precio por kilo con IVA').fill('91')
    await page.getByLabel('PLU').fill('43')
    await teclado.pulsar('Control+s')
    await expect(page.getByText('Producto QUESO guardado')).toBeVisible()

    await ir(page, '/configuracion-bascula')
    await expect(page.getByText('Prueba en vivo')).toBeVisible()
    await teclado.escanear('2000042012502')
    // No product here has PLU 42, and the label is explained all the same: 00042 is read as the
    // PLU and 01250 as grams.
    await expect(page.getByText('PLU 42 · 1.250 kg')).toBeVisible()
    // Now the cursor stands in its field.
    await teclado.escanear('2000043005008')
    await expect(page.getByText('PLU 43 · 0.500 kg')).toBeVisible()
    await ir(page, '/lector-codigo')
    await expect(page.getByText('Prueba de lectura')).toBeVisible()
    await teclado.escanear('2000043005008')
    // 0.500 kg at 91 a kilo. This screen looks up the product as well, where the other one gives
    // only the number and the weight.
    await expect(page.getByText('QUESO · 0.500 kg · $45.50')).toBeVisible()
  })
})

test('whoever types the kilos and scans the next article sells both', async ({ page, teclado }) => {
  const jabon = '7501055300082'
  const precio = page.getByLabel(/^Precio con IVA/)
  await ir(page, '/agregar-articulo')
  await page.getByLabel('Nombre').first().fill('JITOMATE')
  await precio.fill('30')
  await page.getByRole('combobox', { name: 'Unidad' }).click()
  await page.getByRole('option', { name: 'KG' }).click()
  await teclado.pulsar('Control+s')
  await expect(page.getByText('Producto JITOMATE guardado')).toBeVisible()
  await ir(page, '/crear-venta')
  await expect(page.getByPlaceholder('Buscar artículo')).toBeFocused()
  await teclado.pulsar('F4')
  const alta = page.getByRole('dialog', { name: 'Agregar artículo' })
  await alta.getByLabel('Nombre').fill('JABÓN')
  await alta.getByLabel('Código de barras', { exact: true }).fill(jabon)
  await alta.getByLabel(/^Precio/).fill('20')
  await teclado.pulsar('F2')
  await expect(alta).toHaveCount(0)
  await expect(page.getByText('1 art(s) · $20.00')).toBeVisible()

  await page.getByPlaceholder('Buscar artículo').fill('jitomate')
  await expect(page.getByRole('list', { name: 'Resultados de búsqueda' }).getByText('JITOMATE')).toBeVisible()
  await teclado.pulsar('Enter')
  const pesar = page.getByRole('dialog', { name: 'JITOMATE' })
  await expect(pesar).toBeVisible()
  await teclado.escribir('0.5')
  await teclado.escanear(jabon)
  await expect(pesar).toHaveCount(0)
  // The scan closes the weighing and keeps both: 0.5 kg at 30 make 15.00, and the soap, now two
  // pieces, 40.00. Lines are counted here, not pieces, so it stays at two.
  await expect(page.getByText('2 art(s) · $55.00')).toBeVisible()

  // The same where she puts them right.
  await page.getByText('0.50', { exact: true }).click()
  await expect(page.getByRole('dialog', { name: 'Cantidad' })).toBeVisible()
  await teclado.escribir('0.75')
  await teclado.escanear(jabon)
  // 0.75 kg make 22.50 and three soaps 60.00. Had the code gone into the quantity field, neither
  // figure would be right.
  await expect(page.getByText('2 art(s) · $82.50')).toBeVisible()
})
