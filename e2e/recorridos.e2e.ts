import type { Page } from '@playwright/test'
import { recorridosEnVivo } from '#system/help/tours/CatalogoRecorridos'
import { expect, test } from './prueba'
import { ir } from './vender'

/** What shows a control that isn't there at first. */
const ANTES: Record<string, (page: Page) => Promise<unknown>> = {
  cerrar_corte: page => page.locator('[data-etiqueta="Resumen de corte"]').click(),
}
/** They come with a file, or with a note that is chosen. */
const MAS_TARDE = ['confirmar_importacion', 'registrar_abono', 'probar_impresora']

test.use({ surtida: true })
for (const [ancho, alto] of [
  [1280, 800],
  [390, 844],
])
  test(`each step of a tour points at one control, ${ancho} wide`, async ({ page }) => {
    await page.setViewportSize({ width: ancho!, height: alto! })
    const faltas: string[] = []
    for (const { id, ruta, ajuste, pasos } of recorridosEnVivo())
      for (const paso of pasos) {
        const { ancla } = paso
        if (!ancla || MAS_TARDE.includes(paso.clave)) continue
        await ir(page, '/?tab=inicio')
        const pagina = paso.enInicio ? '/' : (paso.pagina ?? ruta)
        await page.locator('[data-lugar]').first().waitFor()
        if (pagina !== '/') await ir(page, ajuste ? `${pagina}?ajuste=${ajuste}` : pagina)
        await ANTES[paso.clave]?.(page)
        const visibles = () =>
          page.evaluate(
            selector =>
              [...document.querySelectorAll(selector)].filter(
                uno => !uno.closest('[inert]') && uno.checkVisibility({ visibilityProperty: true }),
              ).length,
            ancla,
          )
        await expect
          .poll(visibles, { timeout: 8000 })
          .toBe(1)
          .catch(async () => faltas.push(`${id} ${paso.clave}: ${await visibles()}`))
      }
    expect(faltas).toEqual([])
  })
