/*
 * Lets a newcomer make the first sale by following the tour's card, once on a wide screen and once
 * on a phone. The card must keep to its three steps, stand aside when the user looks elsewhere,
 * come back where it was, and be gone once the payment dialog opens.
 */
import { expect, test } from './prueba'

test.describe('in a new shop', () => {
  test.use({ configurada: false })
  for (const [width, height] of [
    [1280, 800],
    [390, 844],
  ] as const)
    test(`the first sale is made by the tour alone, ${width} wide`, async ({ page, teclado }) => {
      test.slow()
      await page.setViewportSize({ width, height })
      await page.getByText('Acepto los Términos').click()
      await page.getByRole('button', { name: 'Omitir y empezar directo' }).click()
      const tarjeta = page.getByRole('region', { name: 'Tu primera venta' })
      await expect(tarjeta).toContainText('Paso 1 de 3')
      await expect(tarjeta.getByText('Ya no mostrar más')).toBeVisible()
      // Nothing else there can be touched meanwhile, but for both ways to the till.
      const enBarra = (nombre: string) => page.locator(`[aria-label=Secciones] [data-etiqueta=${nombre}]`)
      // The wide layout is entered by the tile on the start page, the narrow one by the bar at its
      // edge; 600 lies between the two widths tested.
      const aLaCaja = () =>
        width > 600
          ? page.locator('[data-control=tarjeta][data-etiqueta="Nueva Venta"]').click()
          : enBarra('Crear').click()
      await aLaCaja()
      await expect(tarjeta).toContainText('Paso 2 de 3')
      // Whoever looks at something else is left in peace there, and goes on where he was.
      await enBarra('Productos').click()
      await expect(tarjeta).toHaveCount(0)
      // The tile is on the start page only, so the wide screen goes back there first. The phone's
      // bar is at hand from the products too.
      if (width > 600) await enBarra('Inicio').click()
      await aLaCaja()
      await expect(tarjeta).toContainText('Paso 2 de 3')
      await tarjeta.getByRole('button', { name: 'Concepto rápido' }).click()
      const libre = page.getByRole('dialog', { name: 'Producto libre' })
      await libre.getByLabel('Concepto').fill('Tornillo')
      await libre.getByLabel('Precio unitario').fill('12')
      await teclado.pulsar('F2')
      await expect(tarjeta).toContainText('Paso 3 de 3')
      await teclado.pulsar('F2')
      await expect(page.getByRole('dialog', { name: 'VENTA DE CONTADO' })).toBeVisible()
      await expect(tarjeta).toHaveCount(0)
      await teclado.pulsar('Enter')
      await expect(page.getByText('Ya sabes hacer tu primera venta.')).toBeVisible()
      await expect(tarjeta).toHaveCount(0)
    })
})
