import { SOLO_NUMERO } from '#nav/keyboard/controlConFoco'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'
import { mostrarBannerAviso } from '../dialogs/avisos'

const PRIMERO = '[aria-invalid=true], [type=radio]:checked'
const ENFOCABLE =
  'input:not([disabled]), textarea:not([disabled]), [role=combobox], button:not([disabled], [tabindex="-1"])'

interface OpcionesMostrar {
  /** What is wrong with it, for whoever can't read that there: it may lie in another tab, or be hidden by a switch. */
  mensaje?: string
  /** Where it is looked for: what lies behind a dialog may have a field of the same name. */
  parte?: ParentNode
}

const seVe = (elemento: Element) => elemento.checkVisibility({ visibilityProperty: true })

/**
 * Brings the field of that `MarcoResaltado`, or of another `data-campo`, into view and puts the cursor into it. Call
 * it after the notice.
 */
export function mostrarCampoInvalido(
  clave: string,
  { mensaje, parte = document }: OpcionesMostrar = {},
): void {
  // A quick hand types on: that is for the field it is led to.
  const soltarTeclas = retenerTeclas()
  // After the next drawing, when a section that holds it has opened.
  requestAnimationFrame(() => {
    soltarTeclas()
    const marcos = parte.querySelectorAll<HTMLElement>(`[data-campo="${CSS.escape(clave)}"]`)
    const marco = [...marcos].filter(seVe).at(-1)
    if (mensaje && !marco?.textContent.includes(mensaje))
      mostrarBannerAviso({ titulo: 'Validación', mensaje, tono: 'aviso', segundos: 6 })
    marco?.scrollIntoView({ behavior: 'smooth', block: 'start' })
    const invalido = marco?.querySelector<HTMLElement>(PRIMERO)
    // A quick hand is at it already, and with the first key the field counts as put right.
    if (!invalido && marco?.contains(document.activeElement)) return
    const campo = invalido ?? marco?.querySelector<HTMLElement>(ENFOCABLE)
    campo?.focus({ preventScroll: true })
    // It has the cursor already, behind the figure that was refused: 40 typed there would be 10040.
    if (invalido instanceof HTMLInputElement && invalido.matches(SOLO_NUMERO)) invalido.select()
  })
}
