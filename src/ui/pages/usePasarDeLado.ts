import { type TouchEvent, useRef } from 'react'

/** Less than this is a tap by a finger that shook. */
const RECORRIDO = 60
/** There the phone itself leads back to the page before. */
const ORILLA = 24

/** What moves sideways itself, or where a finger marks text. */
function seMueveSolo(desde: Element, hasta: Element): boolean {
  for (let en: Element | null = desde; en && en !== hasta; en = en.parentElement)
    if (
      en.matches('[data-desliza], input, textarea, [contenteditable=true]') ||
      (en.scrollWidth > en.clientWidth + 1 && /auto|scroll/.test(getComputedStyle(en).overflowX))
    )
      return true
  return false
}

/** For a finger that pushes what it sees aside: `alPasar` gets 1 for what comes next, and -1 for what was before. */
export function usePasarDeLado(alPasar: (paso: 1 | -1) => void) {
  const inicio = useRef<{ x: number; y: number }>(undefined)
  return {
    onTouchStart({ touches, target, currentTarget }: TouchEvent) {
      const dedo = touches[0]
      const sirve =
        touches.length === 1 &&
        dedo &&
        dedo.clientX > ORILLA &&
        dedo.clientX < innerWidth - ORILLA &&
        currentTarget.contains(target as Element) &&
        !seMueveSolo(target as Element, currentTarget)
      inicio.current = sirve ? { x: dedo.clientX, y: dedo.clientY } : undefined
    },
    onTouchEnd({ changedTouches }: TouchEvent) {
      const dedo = changedTouches[0]
      const { x, y } = inicio.current ?? {}
      inicio.current = undefined
      if (!dedo || x === undefined || y === undefined) return
      const [dx, dy] = [dedo.clientX - x, dedo.clientY - y]
      if (Math.abs(dx) >= RECORRIDO && Math.abs(dx) > 2 * Math.abs(dy)) alPasar(dx < 0 ? 1 : -1)
    },
    onTouchCancel() {
      inicio.current = undefined
    },
  }
}
