export const esFuncion = (tecla: string) => /^F\d{1,2}$/.test(tecla)

const CAMPOS = 'input, textarea, select, [contenteditable=""], [contenteditable=true]'
const SIN_TEXTO = /^(button|checkbox|color|file|image|radio|range|reset|submit)$/

export function escribiendoEn(elemento: Element | null): boolean {
  const campo = elemento?.closest<HTMLInputElement>(CAMPOS)
  return Boolean(campo && !campo.readOnly && !campo.disabled && !SIN_TEXTO.test(campo.type ?? ''))
}

const BOTONES = 'button, a[href], summary, [role=button], [role=combobox]:not(input), [aria-haspopup]'
const ABIERTO = '[role=menu], [role=presentation] [role=listbox], [role=combobox][aria-expanded=true]'

/** Keys that the focused control needs for itself: an open menu, a button, a text of several lines. */
export function esDelControl(elemento: Element | null, tecla: string): boolean {
  if (!elemento || esFuncion(tecla)) return false
  if (elemento.closest(ABIERTO))
    return tecla !== 'Enter' || !elemento.matches('input:not([aria-activedescendant], [data-enter-propio])')
  // A row of a list, itself and not a field in it, is opened by Enter and marked by the blank key.
  if ((tecla === ' ' || tecla === 'Enter') && elemento.matches('[data-control=tarjeta]')) return true
  if (tecla === ' ') return Boolean(elemento.closest(BOTONES))
  // One of several that is chosen already: Enter leads on.
  if (tecla === 'Enter' && elemento.matches('[data-elegido]')) return false
  // Part of a page that Enter finishes by itself, as the next line of a receipt.
  if (tecla === 'Enter' && elemento.closest('[data-enter-propio]')) return true
  return (
    tecla === 'Enter' &&
    Boolean(elemento.closest(`${BOTONES}, textarea, [contenteditable=true]:not([role=spinbutton])`))
  )
}

/** Fields that codes are meant for; and those that nothing but their own text is. */
export const RECIBE_CODIGOS = '[data-control=buscador], [data-codigos], [type=password]'
/** A telephone may be scanned too, from a card; it is shorter than what stands on goods. */
export const TELEFONO = '[inputmode=tel]'
export const LARGO_TELEFONO = 10
export const BUSCADOR_DE_LINEAS = '[data-enter-propio] [data-control=buscador]'
export const SOLO_NUMERO = '[inputmode=numeric], [inputmode=decimal]'
/** Shorter ones may be an amount from a keypad of its own. */
export const CODIGO_DE_BARRAS = /^\d{8,}$/
export const CODIGO_MINIMO = 4
/** A shop that numbers its goods begins somewhere: what one of them is called may be shorter. */
export const CONOCIDO_MINIMO = 3

/** As if it had been typed: whoever shows the field hears of it. */
export function ponerTexto(campo: HTMLInputElement | HTMLTextAreaElement, texto: string) {
  Object.getOwnPropertyDescriptor(Object.getPrototypeOf(campo), 'value')?.set?.call(campo, texto)
  campo.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Takes away what a scanner wrote right before the cursor of a formatted text, which has no value to put back. */
export function borrarDeTextoHtml(escrito: string) {
  const enTexto = document.activeElement?.closest('[contenteditable=true]:not([role=spinbutton])')
  const marca = enTexto && getSelection()
  if (!marca) return
  for (let i = 0; i < escrito.length; i++) marca.modify('extend', 'backward', 'character')
  if (marca.toString() === escrito) document.execCommand('delete')
  else marca.collapseToEnd()
}
