/** Enter in a form: the cursor goes to the next text field. False after the last one. */
export function enfocarSiguiente(formulario: HTMLElement | null): boolean {
  const campos = [
    ...(formulario?.querySelectorAll<HTMLElement>('input:not([type=checkbox]), textarea') ?? []),
  ]
  const siguiente = campos[campos.indexOf(document.activeElement as HTMLElement) + 1]
  siguiente?.focus()
  return Boolean(siguiente)
}
