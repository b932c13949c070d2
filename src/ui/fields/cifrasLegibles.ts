import { mostrarBannerAviso } from '../dialogs/avisos'

/**
 * Whether all numbers in that part of the page can be read. Else the user reads which one can't, and the cursor is
 * there. Whoever saves a form asks this first: to the form an unreadable field looks like an empty one.
 */
export function cifrasLegibles(parte: ParentNode | null | undefined): boolean {
  const campo = parte?.querySelector<HTMLInputElement>('input[data-ilegible]')
  if (!campo) return true
  const nombre = campo.labels?.[0]?.textContent?.replace(/ \*$/, '') || campo.getAttribute('aria-label')
  mostrarBannerAviso({
    titulo: nombre || 'Validación',
    mensaje: campo.dataset.ilegible ?? '',
    tono: 'aviso',
  })
  campo.focus()
  // It may have the cursor already, behind what was refused.
  campo.select()
  return false
}
