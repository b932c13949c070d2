/*
 * Connects two running programs over the local network, one as server and one as station, and
 * checks that sales and settings pass between them. The first till is the one from the fixtures;
 * the second is made by hand with its own data folder and page, and is therefore closed and
 * deleted by hand.
 */
import { expect, prepararDatos, test } from './prueba'
import { Teclado } from './Teclado'
import { Tienda } from './Tienda'
import { ir, vender } from './vender'

// Two devices, each with a program of its own.
test.setTimeout(240_000)

test('two tills without internet know each other’s sales', async ({ page, teclado, browser }) => {
  // From 20000 to 39999, so that runs side by side seldom want the same port.
  const puerto = String(20_000 + Math.floor(Math.random() * 20_000))
  await ir(page, '/configuracion-red-local')
  await page.getByRole('radio', { name: 'Este equipo es el Servidor Local (LAN)' }).check()
  await page.getByLabel('Puerto LAN').fill(puerto)
  await page.getByLabel('Clave compartida LAN').fill('MICLAVE2')
  await teclado.pulsar('F2')
  await expect(page.getByText(`Servidor escuchando en puerto ${puerto}`)).toBeVisible()

  const otra = new Tienda()
  // Has to come before the start: it opens the databases itself, and without it the wizard would
  // be in the way.
  await prepararDatos(otra.carpeta)
  await otra.iniciar()
  const caja2 = await browser.newPage()
  const teclas = new Teclado(caja2)
  await caja2.goto(otra.direccion)
  await expect(caja2.getByRole('button', { name: 'Nueva Venta', exact: true })).toBeVisible()
  await ir(caja2, '/configuracion-red-local')
  await caja2.getByRole('radio', { name: 'Conectarse al Servidor Local (Estación LAN)' }).check()
  await caja2.getByLabel('IP o equipo del Servidor Local').fill('127.0.0.1')
  await caja2.getByLabel('Puerto', { exact: true }).fill(puerto)
  // A wrong key is tried first, which shows that the later success is owed to the right one.
  await caja2.getByLabel('Clave compartida LAN').fill('otra')
  await caja2.getByRole('button', { name: 'Probar conexión' }).click()
  await expect(caja2.getByText('Clave LAN incorrecta')).toBeVisible()
  await caja2.getByLabel('Clave compartida LAN').fill('MICLAVE2')
  await caja2.getByRole('button', { name: 'Probar conexión' }).click()
  await expect(caja2.getByText('Conectado a "Caja Principal"')).toBeVisible()
  await teclas.pulsar('F2')
  await expect(caja2.getByText('Guardado: estación conectada')).toBeVisible()

  await vender(caja2, teclas)
  await expect(page.getByText('Operaciones LAN recibidas: 1 · Estaciones vistas: 1')).toBeVisible()
  // Goes by way of the start page, so it works from wherever the till was left.
  const enHistorial = async (caja: typeof page, folio: RegExp) => {
    await ir(caja, '/')
    await caja.getByRole('button', { name: 'Historial', exact: true }).click()
    await expect(caja.getByText(folio).filter({ visible: true }).first()).toBeVisible()
  }
  // Each till looks for the other's sale: the station's is LAN- at the server, the server's is
  // LOC- at the station.
  await enHistorial(page, /LAN-/)
  await vender(page, teclado)
  await enHistorial(caja2, /LOC-/)

  // How the shop sells its server says, and no till that merely has the key.
  const llave = (caja: typeof page, nombre: RegExp) => caja.getByRole('switch', { name: nombre })
  for (const caja of [caja2, page]) await ir(caja, '/configuracion-ventas')
  // The station's click is refused; the last check, at the server, shows that the switch there is
  // still on.
  await llave(caja2, /vender sin existencia/).click()
  await expect(caja2.getByText('cámbialo en el Servidor Local')).toBeVisible()
  // The server's click does count, and reaches the station while its page stays open.
  await llave(page, /vender bajo el precio/).click()
  await expect(llave(caja2, /vender bajo el precio/)).not.toBeChecked()
  await expect(llave(page, /vender sin existencia/)).toBeChecked()
  await caja2.close()
  await otra.borrar()
})
