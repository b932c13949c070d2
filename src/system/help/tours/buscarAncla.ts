import { parteQueSeVe, type Recuadro } from '#nav/keyboard/parteQueSeVe'

const MINIMO = 8

/** A field is its frame, not the line that one writes on, and a switch the whole row that turns it. */
export const cuerpoDe = (elemento: Element): Element =>
  (elemento.matches('[type=checkbox], [type=radio]') && elemento.closest('label')) ||
  (elemento.matches('input, textarea') && elemento.parentElement) ||
  elemento

/** The control that a selector means: of several the last, and none on a page that lies below. */
export function buscarAncla(selector: string): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(selector)]
    .reverse()
    .find(elemento => !elemento.closest('[inert]') && elemento.checkVisibility({ visibilityProperty: true }))
}

/** What shows of it, where that is more than a sliver. */
export function recuadroDeAncla(selector: string): Recuadro | undefined {
  const elemento = buscarAncla(selector)
  const rect = elemento && parteQueSeVe(cuerpoDe(elemento))
  return rect && rect.right - rect.left >= MINIMO && rect.bottom - rect.top >= MINIMO ? rect : undefined
}

export const seVe = (selector: string) => (): boolean => recuadroDeAncla(selector) !== undefined

/** Somebody has filled this field, and gone on. */
export const estaEscrito = (selector: string, vale: (texto: string) => boolean) => (): boolean => {
  const elemento = buscarAncla(selector)
  const campo = elemento?.matches('input') ? elemento : elemento?.querySelector('input')
  return campo instanceof HTMLInputElement && campo !== document.activeElement && vale(campo.value.trim())
}
