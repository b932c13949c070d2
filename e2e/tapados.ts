import type { Page } from '@playwright/test'
import { abrir } from './paginas'

const CONTROLES =
  'button, a[href], input, textarea, select, [role=button], [role=tab], [role=combobox], [role=row], [role=gridcell], [data-control]'

/** The controls of the page, but for those in `salvo`, that lie under something which floats over it: nobody can press them. */
export const tapados = (page: Page, flotante: string, salvo = '.ninguno'): Promise<string[]> =>
  page.locator(flotante).evaluate(
    (tarjeta, [controles, salvo]) => {
      const { left, top, right, bottom } = tarjeta.getBoundingClientRect()
      const hallados = new Set<string>()
      for (let x = left + 1; x < right; x += 8)
        for (let y = top + 1; y < bottom; y += 8) {
          const debajo = document.elementsFromPoint(x, y).find(elemento => !tarjeta.contains(elemento))
          const control = debajo?.closest(controles!)
          if (control && !control.closest(salvo!))
            hallados.add(control.getAttribute('aria-label') || control.textContent || control.tagName)
        }
      return [...hallados]
    },
    [CONTROLES, salvo],
  )

export const AVISO = '[role=status] > :has(> .cuenta)'

/** A notice with a button of its own that stays, until the page is loaded anew. */
export async function dejarAviso(page: Page): Promise<void> {
  await page.addStyleTag({ content: '.cuenta { animation-play-state: paused !important }' })
  await abrir(page, '/detalle-articulo')
  await page.getByRole('button', { name: 'Agregar a venta' }).click()
  await page.locator(AVISO).waitFor()
}
