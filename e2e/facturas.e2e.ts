import { randomUUID } from 'node:crypto'
import { expect, test } from '@playwright/test'
import { subir } from '#cloud/filas'
import { crearCuenta } from '#cloud/rutasSesion'
import { ServidorNube } from '#cloud/ServidorNube'
import { entrarSinPin, nuevoEquipo } from './equipo'
import { ir, venderSuelto } from './vender'

// A program with a cloud beside it.
test.slow()

test('an owner hands his certificate over, and invoices what he sells at the till, once, though the answer is lost', async ({
  browser,
}) => {
  const nube = new ServidorNube()
  await nube.escuchar()
  const { negocio } = crearCuenta(nube.nube, {
    correo: 'ana@x.mx',
    contrasena: 'secreta123',
    negocio: 'Ferretería El Clavo',
  })
  const valor = JSON.stringify({ nueva_venta: true, historial_ventas: true, cfdi: true })
  const campos = { clave: 'modulos', valor }
  subir(nube.nube.almacen, negocio, 'dueno', [{ tabla: 'configuracion', id: randomUUID(), campos }])
  const { tienda, page, teclado } = await nuevoEquipo(browser, nube.url)
  try {
    await entrarSinPin(page, 'ana@x.mx', 'secreta123')
    await page.getByRole('button', { name: 'Facturación CFDI' }).click()
    await page.getByLabel('RFC emisor').fill('eku9003173c9')
    await page.getByLabel('Razón social').fill('Escuela Kemper Urgate')
    await page.getByLabel('Código postal fiscal').fill('72000')
    await page.getByLabel('Régimen fiscal').click()
    await page.getByRole('option', { name: /^601/ }).click()
    for (const tipo of ['cer', 'key']) {
      const [elector] = await Promise.all([
        page.waitForEvent('filechooser'),
        page.getByRole('button', { name: `(.${tipo})` }).click(),
      ])
      await elector.setFiles({ name: `csd.${tipo}`, mimeType: '', buffer: Buffer.alloc(900, 1) })
    }
    await page.getByRole('textbox', { name: 'Contraseña del .key' }).fill('Clave1')
    await teclado.pulsar('F2')
    await expect(page.getByText('Listo para facturar')).toBeVisible()

    await venderSuelto(page, teclado, 'Clavo de acero', '45.50')
    await teclado.pulsar('Control+F2')
    await expect(page.getByRole('button', { name: /^Confirmar contado/ })).toBeFocused()
    await teclado.pulsar('Enter')
    await expect(page.getByRole('dialog', { name: 'Forma de pago' })).toBeVisible()
    await teclado.pulsar('Enter')
    await page
      .getByRole('dialog', { name: /^¿A quién se factura/ })
      .getByText('Público en general')
      .click()
    await expect(page.getByRole('dialog', { name: 'Revisión previa' })).toBeVisible()
    nube.fallar({ ruta: 'POST /v1/facturas', veces: 1, trasHacer: true, respuesta: 'cortada' })
    await teclado.pulsar('F2')
    await expect(page.getByText(/Factura A-1/)).toBeVisible()
    expect(nube.nube.almacen.todas('SELECT uuid FROM facturas')).toHaveLength(1)
    await page.getByRole('button', { name: 'Ver factura' }).click()
    await expect(page.getByText('factura_A-1.pdf')).toBeVisible()
    await teclado.pulsar('Escape')
    await ir(page, '/historial-ventas')
    await page.getByPlaceholder('Buscar cliente').fill('A-1')
    await expect(page.getByText(/· Factura A-1 ·/)).toBeVisible()
  } finally {
    await tienda.borrar()
    await nube.cerrar()
  }
})
