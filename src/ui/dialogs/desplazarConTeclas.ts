import type { KeyboardEvent } from 'react'

const LINEA = 48
/** What takes these keys itself. */
const CON_TECLAS =
  'input, textarea, select, [contenteditable=true], [role=combobox], [role=slider], [role=tab]'

/** How far a key leads in a text of this height that shows this much of it. */
const PASOS: Record<string, (alto: number, visto: number) => number> = {
  ArrowDown: () => LINEA,
  ArrowUp: () => -LINEA,
  PageDown: (_, visto) => visto - LINEA,
  PageUp: (_, visto) => LINEA - visto,
  End: alto => alto,
  Home: alto => -alto,
}

/** A long text in a dialog is read to its end wherever the focus is: its only control may be the button under it. */
export function desplazarConTeclas(evento: KeyboardEvent<HTMLElement>) {
  const paso = PASOS[evento.key]
  const cuerpo = evento.currentTarget.querySelector('.cuerpo')
  const suya = evento.defaultPrevented || (evento.target as Element).closest(CON_TECLAS)
  if (!paso || !cuerpo || suya || cuerpo.scrollHeight <= cuerpo.clientHeight) return
  evento.preventDefault()
  cuerpo.scrollTop += paso(cuerpo.scrollHeight, cuerpo.clientHeight)
}
