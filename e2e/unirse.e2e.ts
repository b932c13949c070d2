/*
 * Plays a whole shop in one test: a cloud server, a first till that becomes the local server, and
 * a second one that starts with nothing but the cloud's address. The first must be listening
 * before the second signs in, because the second is expected to find it by name and to ask for
 * nothing more than the shared key.
 */
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin, nuevoEquipo } from './equipo'
import { expect, test } from './prueba'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'
import { ir } from './vender'

test.setTimeout(240_000)

test('a second till joins its shop with the account and the key of the network alone', async ({
  browser,
}) => {
  const nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana' })
  nube.nube.almacen.hacer("UPDATE negocios SET tipo = 'abarrotes'")
  // From 20000 to 39999, so that runs side by side seldom meet on one port.
  const puerto = String(20_000 + Math.floor(Math.random() * 20_000))
  const primera = await nuevoEquipo(browser, nube.url)
  const nueva = new Tienda()
  try {
    await entrarSinPin(primera.page, 'ana@x.mx', 'secreta123')
    await ir(primera.page, '/configuracion-red-local')
    await primera.page.getByRole('radio', { name: 'Este equipo es el Servidor Local (LAN)' }).check()
    await primera.page.getByLabel('Nombre de este equipo o caja').fill('Bodega')
    await primera.page.getByLabel('Puerto LAN').fill(puerto)
    await primera.page.getByLabel('Clave compartida LAN').fill('MICLAVE2')
    await primera.teclado.pulsar('F2')
    await expect(primera.page.getByText(`Servidor escuchando en puerto ${puerto}`)).toBeVisible()

    await nueva.iniciar('--nube', nube.url)
    const page = await (await browser.newContext({ locale: 'es-MX' })).newPage()
    const teclado = new Teclado(page)
    await page.goto(nueva.direccion)
    await page.getByRole('button', { name: 'Ya tengo cuenta' }).click()
    await page.getByLabel('Correo electrónico').fill('ana@x.mx')
    await page.keyboard.press('Enter')
    await page.keyboard.type('secreta123')
    await page.keyboard.press('Enter')
    await page.getByText('Crea tu PIN').or(page.getByText('Escribe tu PIN')).first().waitFor()
    await page.keyboard.press('Escape')
    await expect(page.getByText('«Bodega» ya es el Servidor Local')).toBeVisible()
    await teclado.pulsar('Enter')
    // The first till was given this key in capitals; joining has to work in small letters too.
    await page.getByLabel('Clave compartida LAN').fill('miclave2')
    await teclado.pulsar('F2')
    await expect(page.getByText('Guardado: estación conectada')).toBeVisible()
  } finally {
    // Both tills go before the cloud they talk to. The second was made ahead of the try, so it can
    // be cleared away even if it never started.
    await nueva.borrar()
    await primera.tienda.borrar()
    await nube.cerrar()
  }
})
