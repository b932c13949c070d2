/** The next text field of a form takes the cursor. False when the cursor is in the last one. */
export function enfocarSiguiente(formulario: HTMLElement | null): boolean {
  const campos = formulario?.querySelectorAll<HTMLElement>(
    'input:not([type=checkbox], [type=radio]), textarea',
  )
  const sigue = (campo: HTMLElement) =>
    document.activeElement!.compareDocumentPosition(campo) & Node.DOCUMENT_POSITION_FOLLOWING
  const siguiente = [...(campos ?? [])].find(sigue)
  siguiente?.focus()
  return Boolean(siguiente)
}
