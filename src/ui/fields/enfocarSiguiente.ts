/** Lines of a document are reached by what is scanned or chosen, not from the fields above them. */
const camposDe = (formulario: HTMLElement | null): HTMLInputElement[] => {
  const renglon = formulario?.closest('[data-renglon]')
  const campos = formulario?.querySelectorAll<HTMLInputElement>(
    ':is(input:not([type=checkbox], [type=radio]), textarea)',
  )
  return [...(campos ?? [])].filter(campo => campo.closest('[data-renglon]') === renglon)
}

/** One that can be filled in: by typing, or by what it opens. */
const seLlena = (campo: HTMLInputElement) =>
  !campo.disabled && (!campo.readOnly || campo.getAttribute('aria-haspopup') === 'dialog')

/** The next text field of a form takes the cursor. False when the cursor is in the last one. */
export function enfocarSiguiente(formulario: HTMLElement | null): boolean {
  const sigue = (campo: HTMLInputElement) =>
    seLlena(campo) &&
    document.activeElement!.compareDocumentPosition(campo) & Node.DOCUMENT_POSITION_FOLLOWING
  const siguiente = camposDe(formulario).find(sigue)
  siguiente?.focus()
  return Boolean(siguiente)
}

/** Where Enter begins anew. */
export function enfocarPrimero(formulario: HTMLElement | null): boolean {
  const primero = camposDe(formulario).find(seLlena)
  primero?.focus()
  return Boolean(primero)
}

/** Where a new record begins: nobody should have to reach for its first field. One that is filled in is being read. */
export function enfocarAlEmpezar(formulario: HTMLElement | null): void {
  const [primero] = camposDe(formulario).filter(seLlena)
  const { activeElement: foco } = document
  // Not from a tab that leads to this form, nor from a field that should have the cursor instead.
  const libre = !foco || foco.contains(formulario) || foco.closest('[inert]')
  if (libre && primero && !primero.value.trim()) primero.focus()
}

/** Leads to what is still missing; only there is it an error. False when the cursor is at it or nothing is. */
export function enfocarFaltante(formulario: HTMLElement | null): boolean {
  const campos =
    formulario?.querySelectorAll<HTMLInputElement>(
      ':is(input, textarea, [role=combobox])[aria-required=true]',
    ) ?? []
  const falta = [...campos].find(campo => !campo.value.trim())
  if (!falta || falta === document.activeElement) return false
  falta.focus()
  return true
}

/** The cursor goes into that field at once, as a scanner needs it. */
export function enfocarCampo(formulario: HTMLElement | null, campo: string): void {
  formulario?.querySelector<HTMLElement>(`[data-campo="${CSS.escape(campo)}"] :is(input, textarea)`)?.focus()
}

/** The name of the field in which somebody is writing. */
export const campoConCursor = (): string | undefined =>
  document.activeElement?.closest<HTMLElement>('[data-campo]')?.dataset.campo
