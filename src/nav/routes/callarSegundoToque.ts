import type { Soltar } from '#platform/Sistema'
import type { Entrada } from './Entrada'
import { navegador } from './navegador'

/** Longer than between two impatient taps, and too short for somebody who has seen what lies there now. */
const SEGUIDOS_MS = 500
const CERCA_PX = 40

/** The second tap on a button that has closed its dialog falls on the page below, and is meant for nothing there. */
export function callarSegundoToque(): Soltar {
  let anterior: { tope?: Entrada; cuando: number; x: number; y: number } | undefined
  const alTocar = (evento: MouseEvent) => {
    // Pressed by key it has no place.
    if (evento.detail === 0) return
    // When the finger was there: a busy program hears of it later.
    const { clientX: x, clientY: y, timeStamp: cuando } = evento
    const seCerro = anterior?.tope && !anterior.tope.esPagina && !navegador.pila.includes(anterior.tope)
    if (
      anterior &&
      seCerro &&
      cuando - anterior.cuando < SEGUIDOS_MS &&
      Math.hypot(x - anterior.x, y - anterior.y) < CERCA_PX
    ) {
      evento.preventDefault()
      evento.stopPropagation()
    } else anterior = { tope: navegador.tope, cuando, x, y }
  }
  window.addEventListener('click', alTocar, true)
  return () => window.removeEventListener('click', alTocar, true)
}
