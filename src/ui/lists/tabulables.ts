const TABULABLES = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex="0"]'

/** The controls inside an element that Tab would stop at. */
export const tabulables = (elemento: Element) => [...elemento.querySelectorAll<HTMLElement>(TABULABLES)]
