import { type RefObject, useEffect, useRef } from 'react'
import { conDedo } from '#ui/pantalla'

const DE_TEXTO = 'input:not([type=checkbox], [type=radio]), textarea, [contenteditable=true], [role=combobox]'
export const esDeTexto = (elemento: Element | null) => Boolean(elemento?.matches(DE_TEXTO))

/** Out of whatever field, back to the articles. A thumb wants no keyboard to come up. */
function soltarCampo(buscador: HTMLInputElement | null) {
  if (conDedo()) (document.activeElement as HTMLElement | null)?.blur()
  else buscador?.focus()
}

/**
 * At the till what is typed or scanned goes into the search field, whatever was pressed last: a button that kept the
 * focus would be pressed again by the blank in the next product's name. A field that somebody is writing in keeps it
 * until Enter, and so does a control reached by keyboard, until a letter is typed. Another document has other fields:
 * what is typed next is for none of them.
 */
export function useFocoCaja(
  campo: RefObject<HTMLInputElement | null>,
  arriba: boolean,
  documento: string,
): void {
  const visto = useRef(documento)
  useEffect(() => {
    if (!arriba || visto.current === documento) return
    visto.current = documento
    // A thumb may be there before the last sale is on disk.
    if (document.activeElement !== campo.current) soltarCampo(campo.current)
  }, [campo, arriba, documento])
  useEffect(() => {
    if (!arriba) return
    const volver = () => {
      if (!esDeTexto(document.activeElement)) campo.current?.focus()
    }
    const alTeclear = ({ key, ctrlKey, altKey, metaKey, defaultPrevented }: KeyboardEvent) => {
      const { activeElement } = document
      // What it can't take is put right where it stands.
      const escrito = activeElement?.matches('main input[type=text]:not([aria-invalid=true])')
      if (key === 'Enter' && !defaultPrevented && escrito) soltarCampo(campo.current)
      const presiona = key === ' ' && activeElement?.matches('button, input, [tabindex="0"]')
      if (key.length === 1 && !presiona && !ctrlKey && !altKey && !metaKey) volver()
    }
    const alPresionar = (evento: MouseEvent) => {
      // Pressed by keyboard it has no place, and a thumb wants no keyboard to come up.
      const raton = (evento as PointerEvent).pointerType === 'mouse' && evento.detail > 0
      const enMenu = (evento.target as Element).closest('[aria-haspopup], [role=menu]')
      if (raton && !enMenu) requestAnimationFrame(volver)
    }
    window.addEventListener('keydown', alTeclear)
    window.addEventListener('click', alPresionar)
    // Whatever lay over the till has closed.
    const alAbrir = requestAnimationFrame(() => {
      if (!conDedo()) volver()
    })
    return () => {
      cancelAnimationFrame(alAbrir)
      window.removeEventListener('keydown', alTeclear)
      window.removeEventListener('click', alPresionar)
    }
  }, [campo, arriba])
}
