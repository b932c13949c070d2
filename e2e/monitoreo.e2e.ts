/*
 * Runs a cloud server inside the test, gives one business an owner and a cashier, and signs each
 * of them in on a phone of their own. The cashier's browser reports a made-up position, and the
 * owner's page shows it as a card with an age and as a marker on the map. Accounts, role and
 * module switch are put in place before either phone signs in.
 */
import { expect, test } from '@playwright/test'
import { subir } from '#cloud/filas'
import { agregarPersona, crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { nuevoUuid } from '#data/database/ids'
import { interruptoresPorGiro } from '#nav/access/modulos'
import { entrarSinPin } from './equipo'
import { construirPagina, PAGINA, Telefono } from './Telefono'
import { ir } from './vender'

test.setTimeout(420_000)
test.beforeAll(construirPagina)

const contrasena = 'secreta123'

test('a phone drives, and the office sees it move', async ({ browser }) => {
  const nube = new ServidorNube()
  await nube.escuchar()
  nube.publicar(PAGINA)
  const cuenta = (correo: string, nombre: string) =>
    crearCuenta(nube.nube, { correo, contrasena, negocio: `Tienda de ${nombre}`, nombre })
  const { negocio } = cuenta('ana@x.mx', 'Ana Ruiz')
  const beto = cuenta('beto@x.mx', 'Beto Gil')
  // Beto's own membership goes first, so that the one added next, as a cashier in Ana's business,
  // is the one he signs in with.
  nube.nube.almacen.hacer('DELETE FROM personal WHERE id_cuenta = ?', beto.cuenta)
  agregarPersona(nube.nube, negocio, beto.cuenta, 'cajero')
  // `monitoreo` stands after the spread and therefore wins, whatever the set for this trade says
  // about it.
  const valor = { ...interruptoresPorGiro('abarrotes'), monitoreo: true }
  subir(nube.nube.almacen, negocio, 'dueno', [
    { tabla: 'configuracion', id: nuevoUuid(), campos: { clave: 'modulos', valor } },
  ])

  const entrar = async (correo: string) => {
    const telefono = await Telefono.nuevo(browser, nube)
    const { page } = telefono
    page.setDefaultTimeout(150_000)
    await page.getByText('Acepto los Términos').click()
    await page.getByRole('button', { name: 'Omitir y empezar directo' }).click()
    await expect(page).toHaveURL(url => url.hash === '#/')
    await entrarSinPin(page, correo, contrasena)
    return telefono
  }
  const chofer = await entrar('beto@x.mx')
  const contexto = chofer.page.context()
  await contexto.grantPermissions(['geolocation'])
  await contexto.setGeolocation({ latitude: 20.5888, longitude: -100.3899, accuracy: 8 })
  // The page starts again with permission and position already in place.
  await chofer.page.reload()

  const oficina = await entrar('ana@x.mx')
  const { page } = oficina
  // Who refuses goes on working.
  await page.getByRole('button', { name: 'Ahora no' }).click()
  await ir(page, '/crm-monitoreo')
  const tarjeta = page.getByRole('region', { name: 'Beto Gil' })
  await expect(tarjeta).toContainText(/Hace \d+(s| min)/, { timeout: 60_000 })
  // He drives on: what is shown is from just now again.
  await contexto.setGeolocation({ latitude: 20.5988, longitude: -100.3899, accuracy: 8 })
  // Only seconds will do now: a card left at "Hace 2 min" passed the check above but fails here,
  // so a new position must have arrived. The step of 0.01 degrees of latitude is about 1.1 km.
  await expect(tarjeta).toContainText(/Hace \d+s/, { timeout: 100_000 })
  await expect(page.locator('.marca', { hasText: 'Beto' })).toBeVisible()
  // Back from the large map leads to the list beside it, not out of the page.
  await page.getByRole('button', { name: 'Pantalla completa' }).click()
  await expect(tarjeta).toBeHidden()
  await page.goBack()
  await expect(tarjeta).toBeVisible()
  await oficina.cerrar()
  await chofer.cerrar()
  await nube.cerrar()
})
