const MS_PRESION = 500
/** No finger keeps quite still. */
const UMBRAL = 10

/** An iPhone tells of no long press: whoever waits for the menu of the right button hears of it from here. */
export function seguirPresionLarga(): void {
  if (!('standalone' in navigator)) return
  let reloj: ReturnType<typeof setTimeout> | undefined
  let lugar = { clientX: 0, clientY: 0 }
  let atendida = false
  const soltar = () => clearTimeout(reloj)
  const oir = <S extends keyof WindowEventMap>(suceso: S, hacer: (evento: WindowEventMap[S]) => void) =>
    addEventListener(suceso, hacer, true)

  oir('pointerdown', ({ pointerType, target, clientX, clientY }) => {
    soltar()
    atendida = false
    lugar = { clientX, clientY }
    if (pointerType !== 'touch') return
    reloj = setTimeout(() => {
      const menu = new MouseEvent('contextmenu', { ...lugar, bubbles: true, cancelable: true })
      atendida = target?.dispatchEvent(menu) === false
      // It has begun to mark the text under the finger.
      if (atendida) getSelection()?.removeAllRanges()
    }, MS_PRESION)
  })
  oir('pointermove', ({ clientX, clientY }) => {
    if (Math.hypot(clientX - lugar.clientX, clientY - lugar.clientY) > UMBRAL) soltar()
  })
  oir('pointerup', soltar)
  oir('pointercancel', soltar)
  oir('click', evento => {
    if (!atendida) return
    atendida = false
    evento.preventDefault()
    evento.stopPropagation()
  })
}
