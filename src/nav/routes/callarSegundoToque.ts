import type { Soltar } from '#platform/Sistema'
import type { Entrada } from './Entrada'
import { navegador } from './navegador'

/** Longer than between two impatient taps, and too short for somebody who has seen what lies there now. */
const SEGUIDOS_MS = 500
const CERCA_PX = 40

interface Toque {
  tope?: Entrada
  cuando: number
  x: number
  y: number
  vuelve: boolean
}

/** The second tap on a button that has led elsewhere falls on what lies there now, and is meant for nothing there. */
export function callarSegundoToque(): Soltar {
  let anterior: Toque | undefined
  const seCambio = ({ tope, vuelve }: Toque, evento: PointerEvent, otraVuelta: boolean) => {
    if (!tope || tope === navegador.tope) return false
    if (!tope.esPagina) return !navegador.pila.includes(tope)
    // Two pages back are two taps. A mouse says itself what was a double click.
    return !(vuelve && otraVuelta) && (evento.pointerType !== 'mouse' || evento.detail > 1)
  }
  const alTocar = (evento: PointerEvent) => {
    // Pressed by key it has no place.
    if (evento.detail === 0) return
    // When the finger was there: a busy program hears of it later.
    const { clientX: x, clientY: y, timeStamp: cuando, target } = evento
    const vuelve = target instanceof Element && Boolean(target.closest('[data-etiqueta^="Volver"]'))
    if (
      anterior &&
      seCambio(anterior, evento, vuelve) &&
      cuando - anterior.cuando < SEGUIDOS_MS &&
      Math.hypot(x - anterior.x, y - anterior.y) < CERCA_PX
    ) {
      evento.preventDefault()
      evento.stopPropagation()
    } else anterior = { tope: navegador.tope, cuando, x, y, vuelve }
  }
  window.addEventListener('click', alTocar, true)
  return () => window.removeEventListener('click', alTocar, true)
}
