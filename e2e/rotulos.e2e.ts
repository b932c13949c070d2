/*
 * Tries the cable labels in a filled shop: first the drawing that follows the typing, then a
 * change to a label from the history. The drawing is judged by its dots, since a canvas holds no
 * text that a locator could find.
 */
import { expect as comprobar, test } from './prueba'
import { ir } from './vender'

const expect = comprobar.configure({ timeout: 20_000 })
test.use({ surtida: true })

test('a cable label is drawn on both halves of its flag while it is typed, and an old one is changed', async ({
  page,
  teclado,
}) => {
  await ir(page, '/etiquetas-cable')
  await page.getByRole('tab', { name: 'Diseñar' }).click()
  await page.getByLabel('Línea 1').focus()
  await teclado.escribir('RACK B')
  await teclado.pulsar('Tab')
  await teclado.escribir('SW P7')
  /** How many dots are black in each quarter of the strip. */
  const negros = () =>
    page.getByRole('img', { name: 'Etiqueta: RACK B / SW P7' }).evaluate(lienzo => {
      const { width, height } = lienzo as HTMLCanvasElement
      const { data } = (lienzo as HTMLCanvasElement).getContext('2d')!.getImageData(0, 0, width, height)
      const cuartos = [0, 0, 0, 0]
      // Four bytes make a dot, and its red alone is judged. On a strip 400 wide, i = 1200 is dot
      // 300, in column 300, so quarter 3. The remainder drops the row, so a quarter spans the full
      // height.
      for (let i = 0; i < data.length; i += 4)
        if (data[i]! < 160) cuartos[Math.floor((((i / 4) % width) / width) * 4)]!++
      return cuartos.map(puntos => puntos > 200)
    })
  // Polled, because the canvas may be redrawn after the last key. The last quarter has to stay
  // almost blank.
  await expect.poll(negros).toEqual([true, true, true, false])

  await page.getByRole('tab', { name: 'Historial' }).click()
  await page.getByText('RACK A / SW P12').click()
  await expect(page.getByRole('dialog').getByText('Impresión')).toBeVisible()
  await teclado.pulsar('Escape')
  await page.getByRole('button', { name: 'Acciones de RACK A / SW P12' }).click()
  await page.getByRole('menuitem', { name: 'Editar' }).click()
  await page.getByLabel('Línea 1').fill('RACK C')
  await page.getByRole('button', { name: 'Guardar sin imprimir' }).click()
  await expect(page.getByText('RACK C / SW P12')).toBeVisible()
  await expect(page.getByText('editada')).toBeVisible()
  await page.getByRole('tab', { name: 'Impresora' }).click()
})
