/*
 * Follows notices from where they are set up to where they arrive. The first test runs a cloud
 * server inside the test process, signs a new device in to it, saves who is to be told, and
 * compares the numbers typed with the history of what was sent. The second replaces the page's
 * notification class to see which reminders a running program shows. The last closes the program
 * and has the browser wake its service worker, which must find what is due in a cache.
 */
import { randomUUID } from 'node:crypto'
import { subir } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { interruptoresPorGiro } from '#nav/access/modulos'
import { entrarSinPin, nuevoEquipo } from './equipo'
import { expect, test } from './prueba'
import { construirPagina, PAGINA, Telefono } from './Telefono'
import { ir } from './vender'

test.setTimeout(120_000)

test('the owner says who is told what happens in the shop, tries it, and reads what was sent', async ({
  browser,
}) => {
  const nube = new ServidorNube()
  await nube.escuchar()
  const cuenta = { correo: 'ana@x.mx', contrasena: 'secreta123', negocio: 'Abarrotes Ana', sinAvisos: true }
  const { negocio } = crearCuenta(nube.nube, cuenta)
  // The later key wins in a spread, so WhatsApp is on whatever the trade's own switches say.
  const valor = { ...interruptoresPorGiro('abarrotes'), whatsapp: true }
  const campos = { clave: 'modulos', valor }
  // The switches are in the cloud before the device exists, so that it can find them there when it
  // signs in.
  subir(nube.nube.almacen, negocio, 'dueno', [{ tabla: 'configuracion', id: randomUUID(), campos }])
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  try {
    await entrarSinPin(page, 'ana@x.mx', 'secreta123')
    await expect(page.getByRole('heading', { name: 'Configura tus canales' })).toBeVisible()
    await page.getByLabel('WhatsApp de avisos').fill('(222) 123-4567')
    // The first F2 is meant to be refused, as the consent is not ticked yet; the second one,
    // further down, saves.
    await teclado.pulsar('F2')
    await expect(page.getByText('Marca el consentimiento')).toBeVisible()
    await page.getByRole('checkbox', { name: 'Acepto recibir avisos' }).check()
    await page.getByLabel('Correo de avisos').fill('Ana@X.mx')
    await page.getByLabel('Teléfono / WhatsApp de autorización').fill('2221234567')
    await teclado.pulsar('F2')
    await expect(page.getByText('Destinos guardados')).toBeVisible()
    await page.getByRole('button', { name: 'Enviar prueba', exact: true }).click()
    // Both phone fields hold the same ten digits, once with brackets and a dash and once without,
    // and one recipient is reported.
    await expect(page.getByText('Mensaje de bienvenida enviado a 1 destinatario(s).')).toBeVisible()
    await teclado.pulsar('Enter')

    await ir(page, '/configuracion-whatsapp')
    const numeros = page.getByLabel('Números de WhatsApp')
    // What was typed as (222) 123-4567 comes back as bare digits.
    await expect(numeros).toHaveValue('2221234567')
    // One bad line is enough for a refusal, and the message quotes that line, not the good one
    // above it.
    await numeros.fill('2221234567\n12345')
    await page.getByRole('button', { name: 'Enviar prueba (bienvenida)' }).click()
    await expect(page.getByText('«12345» no es un número de 10 dígitos.')).toBeVisible()
    // On a phone it has the keys of a telephone.
    await expect(numeros).toHaveAttribute('inputmode', 'tel')
    // A name, spaces and a leading 52 may stand around the ten digits: the second line turns up in
    // the history as 2229876543. Of the three numbers two are reported as reached.
    await numeros.fill('Ana 222 123 4567\n52 222 987 6543\n0000000000')
    await page.getByRole('button', { name: 'Enviar prueba (bienvenida)' }).click()
    await expect(page.getByText('Mensaje de bienvenida enviado a 2 destinatario(s).')).toBeVisible()
    await teclado.pulsar('Enter')

    await page.getByRole('button', { name: 'Historial de envíos' }).click()
    await expect(page.getByText('2229876543', { exact: true })).toBeVisible()
    await page.getByRole('button', { name: 'Fallido' }).click()
    await expect(page.getByText('El número no tiene WhatsApp')).toBeVisible()
    // The filter must have taken effect before an absence means something, hence the wait for the
    // failed entry first.
    await expect(page.getByText('2229876543', { exact: true })).toHaveCount(0)
  } finally {
    await tienda.borrar()
    await nube.cerrar()
  }
})

test.describe('reminders', () => {
  test.use({ surtida: true })

  test('on the day to save the owner is told once, and the notice leads to his pots', async ({
    page,
    context,
  }) => {
    await context.grantPermissions(['notifications'])
    // It is the first of the month, a day on which a monthly reminder is due. Only the date stands
    // still; timers go on running, and the program can still come round to its check.
    await page.clock.setFixedTime('2027-02-01T10:00:00-06:00')
    // The notices themselves are out of a test's reach: each leaves itself here.
    await page.addInitScript(() => {
      // The script runs anew at each load, before the page's own, so the list starts empty and
      // holds just what was shown since the last reload.
      const puestas: Notification[] = []
      const DelNavegador = Notification
      window.Notification = class extends DelNavegador {
        constructor(titulo: string, opciones?: NotificationOptions) {
          super(titulo, opciones)
          puestas.push(this)
        }
      }
      Object.assign(window, { puestas })
    })
    const puestas = () =>
      page.evaluate(() => (window as unknown as { puestas: Notification[] }).puestas.map(uno => uno.title))
    // An init script does not reach a page that is already loaded.
    await page.reload()
    await ir(page, '/ahorros')
    await page.getByRole('button', { name: 'Nuevo ahorro', exact: true }).click()
    await page.getByLabel('Nombre').fill('Camioneta')
    await page.getByRole('combobox', { name: 'Recordarme guardar' }).click()
    await page.getByRole('option', { name: 'Cada mes' }).click()
    await page.getByRole('button', { name: 'Crear', exact: true }).last().click()
    await expect(page.getByRole('heading', { name: 'Camioneta' })).toBeVisible()

    await page.reload()
    await expect.poll(puestas, { timeout: 40_000 }).toEqual(['Hoy toca ahorrar: Camioneta'])
    // The click must lead somewhere, so the page first goes to a screen other than the pots.
    await ir(page, '/crear-venta')
    await page.evaluate(() =>
      (window as unknown as { puestas: Notification[] }).puestas[0]!.dispatchEvent(new Event('click')),
    )
    await expect(page.getByRole('heading', { name: 'Ahorros' })).toBeVisible()
    await page.reload()
    await page.waitForFunction(() => 'puestas' in window)
    await ir(page, '/configuracion-general')
    await page.getByRole('button', { name: 'Probar tono' }).click()
    // The list was emptied by the reload. Had the reminder been shown a second time by now, it
    // would stand here beside the trial.
    await expect.poll(puestas).toEqual(['Prueba de tono'])
  })
})

test.describe('on a phone', () => {
  test.beforeAll(construirPagina)

  test('the browser wakes the closed program, which reminds of what is due', async ({ browser }) => {
    const nube = new ServidorNube()
    await nube.escuchar()
    nube.publicar(PAGINA)
    const telefono = await Telefono.nuevo(browser, nube)
    const contexto = telefono.page.context()
    try {
      await contexto.grantPermissions(['notifications'], { origin: nube.url })
      await telefono.guardado()
      // A span that contains any present moment. The first reminder takes it whole and is due; the
      // second puts its own start after the spread, so it begins at the very end of the span and
      // is not due.
      const hoy = { desde: 0, hasta: Number.MAX_SAFE_INTEGER }
      const pendientes = [
        { clave: 'a', titulo: 'Hoy toca ahorrar', cuerpo: '', ruta: '/ahorros', ...hoy },
        { clave: 'b', titulo: 'Hoy vence', cuerpo: '', ruta: '/deudas', ...hoy, desde: hoy.hasta },
      ]
      // The program has a plan of its own to put there until it is closed.
      const otra = await contexto.newPage()
      await telefono.page.close()
      // A plain file of the same origin gives access to the origin's caches without starting the
      // program, which would write its own plan over this one.
      await otra.goto(`${nube.url}/nube.json`)
      await otra.evaluate(
        async plan => {
          const cache = await caches.open('recordatorios')
          // The key is resolved against the page's address: from /nube.json it becomes
          // /recordatorios at the root of the server.
          await cache.put(new URL('recordatorios', document.baseURI).href, new Response(plan))
        },
        JSON.stringify({ pendientes, mostrados: [] }),
      )
      // With this no page of the origin is left open, so what is shown later comes from the
      // worker.
      await otra.goto('about:blank')
      const lector = await contexto.newCDPSession(otra)
      // The listener is in place before the domain is enabled, or the first report of the
      // registration could be missed. An update may carry an empty list, which is passed over.
      const registro = new Promise<string>(hallado =>
        lector.on('ServiceWorker.workerRegistrationUpdated', ({ registrations: [uno] }) => {
          if (uno) hallado(uno.registrationId)
        }),
      )
      await lector.send('ServiceWorker.enable')
      await lector.send('ServiceWorker.dispatchPeriodicSyncEvent', {
        origin: nube.url,
        registrationId: await registro,
        tag: 'recordatorios',
      })
      // A registration can be asked for only by a page of its own origin, so the blank page has to
      // go back there.
      await otra.goto(`${nube.url}/nube.json`)
      const puestas = () =>
        otra.evaluate(async () => {
          const registro = await navigator.serviceWorker.getRegistration()
          return (await registro!.getNotifications()).map(({ title }) => title)
        })
      await expect.poll(puestas).toEqual(['Hoy toca ahorrar'])
    } finally {
      await telefono.cerrar()
      await nube.cerrar()
    }
  })
})
