/** No hand keeps quite still. */
const UMBRAL = 10

/**
 * A button that is pressed takes the cursor out of a field. What that changes there may move the page, and the pointer is let go
 * over something else: the press counts for the button all the same.
 */
export function sostenerPulsacion(): void {
  let pulsado: { boton: HTMLElement; x: number; y: number; estaba: DOMRect } | undefined
  addEventListener(
    'pointerdown',
    ({ target, clientX: x, clientY: y }) => {
      const boton = target instanceof Element && target.closest('button')
      const escribia = document.activeElement?.matches('input, textarea')
      pulsado = boton && escribia ? { boton, x, y, estaba: boton.getBoundingClientRect() } : undefined
    },
    true,
  )
  addEventListener(
    'click',
    evento => {
      // By key it has no place.
      if (!pulsado || evento.detail === 0) return
      const { boton, x, y, estaba } = pulsado
      pulsado = undefined
      // Under a question that came up meanwhile nothing is pressed.
      if (boton.contains(evento.target as Node) || !boton.isConnected || boton.closest('[inert]')) return
      const { left, top } = boton.getBoundingClientRect()
      const seMovio = left !== estaba.left || top !== estaba.top
      // Whoever has thought better of it lets go elsewhere.
      if (!seMovio || Math.hypot(evento.clientX - x, evento.clientY - y) > UMBRAL) return
      evento.preventDefault()
      evento.stopPropagation()
      boton.click()
    },
    true,
  )
}
