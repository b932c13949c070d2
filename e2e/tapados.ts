import type { Page } from '@playwright/test'

const CONTROLES =
  'button, a[href], input, textarea, select, [role=button], [role=tab], [role=combobox], [role=row], [role=gridcell], [data-control]'

/** The controls of the page that lie under something which floats over it: nobody can press them. */
export const tapados = (page: Page, flotante: string): Promise<string[]> =>
  page.locator(flotante).evaluate((tarjeta, controles) => {
    const { left, top, right, bottom } = tarjeta.getBoundingClientRect()
    const hallados = new Set<string>()
    for (let x = left + 1; x < right; x += 8)
      for (let y = top + 1; y < bottom; y += 8) {
        const debajo = document.elementsFromPoint(x, y).find(elemento => !tarjeta.contains(elemento))
        const control = debajo?.closest(controles)
        if (control)
          hallados.add(control.getAttribute('aria-label') || control.textContent || control.tagName)
      }
    return [...hallados]
  }, CONTROLES)
