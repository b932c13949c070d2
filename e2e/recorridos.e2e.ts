/*
 * Walks through the help tours in a stocked shop. The first test is run at a desktop and at a
 * phone width and takes the steps of the live tours one by one: it waits for the step's heading,
 * checks what is pointed at and what the card covers, then goes on. Misses are gathered and
 * compared at the end. The other two follow single tours, for Escape and for a field that appears
 * late.
 */
import type { Page } from '@playwright/test'
import { recorridosEnVivo } from '#system/help/tours/CatalogoRecorridos'
import { abrir } from './paginas'
import { expect, test } from './prueba'
import type { Teclado } from './Teclado'
import { tapados } from './tapados'
import { venderSuelto } from './vender'

/** Where doing it leads on, and the step after it is another one than for who only reads. */
const HACER: Record<string, (page: Page, teclado: Teclado) => Promise<unknown>> = {
  // Its tile opens a menu, and the field of the next step is on none of that.
  abrir_clientes: page => page.locator('[data-control=tarjeta][data-etiqueta=Clientes]').click(),
  // This step is left by really selling something instead of by the key that goes on.
  agregar_producto: (page, teclado) => venderSuelto(page, teclado, 'Clavo', '45.50'),
  // He owes several notes: one of them is chosen before there is a sum to fill in.
  async elegir_deudor(page, teclado) {
    // The tour's next step needs a debtor, so the first row is waited for before Enter takes it.
    await page.locator('[data-etiqueta=Abonar]').click()
    await expect(
      page.getByRole('dialog', { name: 'Cliente que abona' }).getByRole('row').first(),
    ).toBeVisible()
    await teclado.pulsar('Enter')
  },
}
/** Their controls come with a file, or once a way to print is chosen. */
const MAS_TARDE = ['confirmar_importacion', 'probar_impresora']

test.use({ surtida: true })
test.describe.configure({ timeout: 300_000 })
for (const [ancho, alto] of [
  [1280, 800],
  [390, 844],
])
  test(`each step of a tour points at one control, and its card lies over none, ${ancho} wide`, async ({
    page,
    teclado,
  }) => {
    await page.setViewportSize({ width: ancho!, height: alto! })
    // A step that fails is noted here and the walk goes on, so one run names all the steps that
    // are wrong.
    const faltas: string[] = []
    for (const { id, titulo, pasos } of recorridosEnVivo()) {
      await abrir(page, '/ayuda')
      await page.getByRole('button', { name: titulo }).first().click()
      for (const { clave, titulo, ancla } of pasos) {
        await expect(page.getByRole('heading', { name: titulo, exact: true, level: 3 })).toBeVisible()
        // Counts what the selector finds, without elements that are hidden or inside something
        // inert.
        const senalados = () =>
          page.evaluate(
            selector =>
              [...document.querySelectorAll(selector)].filter(
                uno => !uno.closest('[inert]') && uno.checkVisibility({ visibilityProperty: true }),
              ).length,
            ancla!,
          )
        // The pair is [controls pointed at, what the card covers]. A step without an anchor, or
        // one in `MAS_TARDE`, counts as 1, so that only its card is judged.
        const estado = async () => [
          ancla && !MAS_TARDE.includes(clave) ? await senalados() : 1,
          await tapados(page, '.tarjeta:has(h3)'),
        ]
        // Polled because page and card may still be moving. After 8 seconds the state is read once
        // more for the message: a control that isn't there gives [0,[]].
        await expect
          .poll(estado, { timeout: 8000 })
          .toEqual([1, []])
          .catch(async () => faltas.push(`${id} ${clave}: ${JSON.stringify(await estado())}`))
        // An entry of `HACER` returns a promise, which keeps `??` from pressing the key as well;
        // without an entry the key leads on.
        await (HACER[clave]?.(page, teclado) ?? teclado.pulsar('Alt+s'))
      }
    }
    expect(faltas).toEqual([])
  })

test('Escape ends a tour first, and only then leaves the page that it explains', async ({
  page,
  teclado,
}) => {
  await abrir(page, '/ayuda')
  await page.getByRole('button', { name: 'Datos de tu negocio y ticket' }).first().click()
  const omitir = page.getByRole('button', { name: 'Omitir' })
  await expect(omitir).toBeVisible()
  await expect(page).toHaveURL(/#\/datos-empresa/)
  await teclado.pulsar('Escape')
  // The address is looked at again after the first Escape, because a key that closed both would
  // also make the card disappear.
  await expect(omitir).toHaveCount(0)
  await expect(page).toHaveURL(/#\/datos-empresa/)
  await teclado.pulsar('Escape')
  await expect(page).toHaveURL(/#\/ayuda/)
})

test('a field that only the whole form has is brought into view once that opens', async ({
  page,
  teclado,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  // The clothing modules are turned on first; the tour is expected to have a step for sizes and
  // colours later.
  await abrir(page, '/modulos-vavo')
  await page.getByLabel('Tipo de negocio').click()
  await page.getByRole('option', { name: 'Ropa', exact: true }).click()
  await page.getByRole('button', { name: 'Activar módulos' }).press('Enter')
  await abrir(page, '/ayuda')
  await page.getByRole('button', { name: 'Agrega tu primer producto' }).click()
  const paso = (titulo: string) =>
    expect(page.getByRole('heading', { name: titulo, exact: true, level: 3 })).toBeVisible()
  await paso('Abre Productos')
  // This step and the next are done for real, while the two after them are passed with the key.
  await page.locator('[aria-label=Secciones] [data-etiqueta=Productos]').click()
  await page
    .getByRole('button', { name: /^Agregar artículo/ })
    .first()
    .click()
  for (const titulo of ['Pon el nombre', 'Captura el precio']) {
    await paso(titulo)
    await teclado.pulsar('Alt+s')
  }
  await paso('Agrega tallas y colores')
  // The size field comes with the whole form, so it must be scrolled to after the step has already
  // begun.
  await page.getByRole('button', { name: 'Más datos' }).click()
  await expect(page.getByLabel('Talla', { exact: true })).toBeInViewport()
  // The card has nowhere to stand but at the foot, where the window has its buttons.
  await teclado.pulsar('Alt+s')
  await paso('Guarda tu artículo')
  await expect.poll(() => tapados(page, '.tarjeta:has(h3)')).toEqual([])
  // A ratio of 1 means that no edge of the button may be cut off.
  await expect(page.getByRole('button', { name: /^Guardar/ })).toBeInViewport({ ratio: 1 })
})
