/*
 * Plays a card payment that is finished while the program is dead, with the cloud in the same
 * process standing in for the payment service. The terminal is set up through the screens, a
 * payment is started, and the waiting dialog is shown to resist keys and changes of address. Then
 * the program is killed, the payment is completed and the program starts again on the same data.
 * The ticket must become one sale, matched with one payment.
 */
import { expect, test } from '@playwright/test'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin, nuevoEquipo } from './equipo'
import { ir, venderSuelto } from './vender'

// A program with a cloud beside it.
test.slow()

test('an owner connects his card terminal, and what a customer pays while the power is out is his ticket’s, once', async ({
  browser,
}) => {
  const nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería Ana' })
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  // Pressed twice for the same ticket: before the kill, and again after the start.
  const cobrar = () => teclado.pulsar('F2')
  const esperando = page.getByText('Esperando pago en Mostrador')
  try {
    await entrarSinPin(page, 'ana@x.mx', 'secreta123')
    await ir(page, '/configuracion-mercadopago')
    await page.getByText('Configuración avanzada').click()
    await page.getByRole('textbox', { name: 'Clave de acceso de Mercado Pago' }).fill('APP_USR-1234')
    await page.getByRole('switch', { name: 'Cobro Mercado Pago activo' }).click()
    await teclado.pulsar('F2')
    await page.getByRole('button', { name: 'Buscar terminales' }).click()
    await page.getByRole('switch', { name: 'Cobrar con PAX_A910__1' }).click()
    await page.getByRole('button', { name: 'Acciones de PAX_A910__1' }).click()
    await page.getByRole('menuitem', { name: 'Nombre' }).click()
    await teclado.escribir('Mostrador')
    await teclado.pulsar('Enter')
    await expect(page.getByRole('switch', { name: 'Cobrar con Mostrador' })).toBeChecked()

    await venderSuelto(page, teclado, 'Pinzas', '100')
    await cobrar()
    await expect(page.getByText('Terminal Mercado Pago (Point)')).toBeVisible()
    // Alt+6 chooses the terminal as the way to pay, and Enter sends the amount to it.
    await teclado.pulsar('Alt+6', 'Enter')
    await expect(esperando).toBeVisible()
    // Neither the Enter of a scanner nor an impatient thumb takes it from him.
    await teclado.pulsar('Enter', 'Escape', 'F2')
    await expect(esperando).toBeVisible()
    // Nor does whoever wants to leave the till to somebody else, or knows the address of another page.
    await teclado.pulsar('Control+Shift+L')
    await expect(page.getByText('Primero tiene que terminar lo que está en curso.')).toBeVisible()
    await page.evaluate(() => {
      location.hash = '#/ayuda'
    })
    await expect.poll(() => new URL(page.url()).hash).not.toContain('ayuda')
    await expect(esperando).toBeVisible()

    // SIGKILL gives the program no chance to save or tidy up, as when the power goes. What it
    // knows afterwards it had written before.
    await tienda.detener('SIGKILL')
    // Has to come between the kill and the start: the program can't hear of the payment when it
    // happens and must ask later.
    nube.terminarCobro()
    await page.goto('about:blank')
    await tienda.iniciar()
    await page.goto(tienda.direccion)
    await page.locator('[data-lugar]').first().waitFor()
    await ir(page, '/crear-venta')
    await expect(page.getByText('PINZAS')).toBeVisible()
    // Charging again asks for no second payment: it finds the 100.00 already taken and closes the
    // ticket with them.
    await cobrar()
    await expect(page.getByText(/La terminal ya cobró \$100\.00/)).toBeVisible()
    await teclado.pulsar('Enter')
    await expect(page.getByText('Aún no agregas artículos')).toBeVisible()

    await ir(page, '/historial-ventas')
    // One document in the history: the ticket was sold once, in spite of two charges.
    await expect(page.getByText('1 documento')).toBeVisible()
    // Each try leaves the page and opens it again, so it reads its data anew. The short limit of
    // 1.5 seconds makes room for several tries.
    await expect(async () => {
      await ir(page, '/')
      await ir(page, '/conciliacion-mercadopago')
      await expect(page.getByText(/^Venta OFF-/)).toBeVisible({ timeout: 1500 })
    }).toPass()
    // Without `exact`, a text such as “11 cobros” would pass as well.
    await expect(page.getByText('1 cobro', { exact: true })).toBeVisible()
  } finally {
    // Runs after a failure, too, so no program or server outlives the test.
    await tienda.borrar()
    await nube.cerrar()
  }
})
