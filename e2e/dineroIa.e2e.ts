/*
 * Drives the money assistant, the search box and the engine settings through a real browser. The
 * first test runs in the stocked shop of the fixtures and restarts it in the middle of a question.
 * The second starts a cloud server of its own and connects a fresh device to it, because it needs
 * an account to sign in with. Both check that state outlives a break: a half-typed question after
 * a restart, the order of the engines after a reload.
 */
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin, nuevoEquipo } from './equipo'
import { expect, test } from './prueba'
import { ir } from './vender'

test.describe('in a shop that has sold', () => {
  test.use({ surtida: true })

  test('the owner asks, turns the program off half-way, and orders what runs short', async ({
    page,
    teclado,
    tienda,
  }) => {
    await ir(page, '/reportes-dinero')
    await page.getByRole('button', { name: '¿Cuánto hay por cobrar?' }).click()
    const respuesta = page.getByText(/^Por cobrar: \$/)
    await expect(respuesta).toBeVisible()
    await page.getByPlaceholder('Escribe tu pregunta…').fill('stock de tor')
    // Restarting before the half-typed text has been noted could lose it, so the test polls until
    // `anotado` finds it.
    await expect.poll(() => tienda.anotado(/stock de tor/)).toBe(true)
    await tienda.reiniciar()
    await page.goto(tienda.direccion)
    await ir(page, '/reportes-dinero')
    await expect(respuesta).toBeVisible()
    // End puts the caret behind the restored "stock de tor", so typing "nillo" completes "stock de
    // tornillo". The answer below can only come if the draft came back.
    await page.getByPlaceholder('Escribe tu pregunta…').press('End')
    await page.keyboard.type('nillo')
    await teclado.pulsar('Enter')
    await expect(page.getByText(/^Stock de «tornillo»/)).toBeVisible()

    await page.getByRole('tab', { name: 'Reorden' }).click()
    const pedir = page.getByText(/^Pedir \d/)
    await expect(pedir.first()).toBeVisible()
    // Counted before the order is made, as the new order has to show the same number of lines with
    // none done: three suggestions give "0/3".
    const piden = await pedir.count()
    await page.getByRole('button', { name: 'Crear pedido' }).click()
    await expect(page.getByText(`0/${piden}`).first()).toBeVisible()
  })
})

test('what no place is called the cloud finds, and it is told which engine to ask first', async ({
  browser,
}) => {
  test.slow()
  const nube = new ServidorNube()
  await nube.escuchar()
  crearCuenta(nube.nube, { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Ferretería' })
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  try {
    await entrarSinPin(page, 'ana@x.mx', 'secreta123')
    await teclado.pulsar('F9')
    await page.keyboard.type('ganando')
    await page.getByRole('option', { name: 'Buscar "ganando" con IA' }).click()
    // Enter acts on what the list holds at that moment, so the result marked IA must be there
    // first.
    await expect(page.getByRole('option', { name: /Estado de resultados.*IA/ })).toBeVisible()
    await teclado.pulsar('Enter')
    await page.waitForURL(/estado-resultados/)

    await ir(page, '/configuracion-ia')
    await page.getByRole('button', { name: /^Avanzado/ }).click()
    await page.getByRole('button', { name: /^3\. OpenAI/ }).focus()
    // The keys act on the focused engine: it climbs from place 3 to 2, and focus has to travel
    // with it.
    await teclado.pulsar('Shift+ArrowUp')
    await expect(page.getByRole('button', { name: /^2\. OpenAI/ })).toBeFocused()
    await teclado.pulsar('F2')
    await expect(page.getByText('Configuración guardada')).toBeVisible()
    // The reload drops what the page held, so place 2 must now come from what F2 saved.
    await page.reload()
    await page.getByRole('button', { name: /^Avanzado/ }).click()
    await expect(page.getByRole('button', { name: /^2\. OpenAI/ })).toBeVisible()
  } finally {
    await page.context().close()
    await tienda.borrar()
    await nube.cerrar()
  }
})
