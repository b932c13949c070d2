/*
 * Flies a small cart across the page: `posicionVuelo` is the pure geometry, and `volarAlCarrito`
 * samples it into keyframes for the browser to animate.
 */
import type { Punto } from '#ui/images/zoom'

const LADO = 36
/**
 * Steps, not frames: there are 25 frames, so that both ends are included.
 */
const MARCOS = 24

/** Where the token is after a part `t` of its way, how large and how clear. */
export function posicionVuelo(t: number, inicio: Punto, fin: Punto) {
  // 64 px above the higher end, as y grows downwards. Between level ends the curve rises half of
  // that, 32 px.
  const control = { x: (inicio.x + fin.x) / 2, y: Math.min(inicio.y, fin.y) - 64 }
  const curva = (a: number, b: number, c: number) => (1 - t) ** 2 * a + 2 * (1 - t) * t * b + t ** 2 * c
  // The scale grows from 0.9 to 1.15 at a quarter of the way, where both branches meet, then
  // shrinks to 0.55.
  return {
    x: curva(inicio.x, control.x, fin.x),
    y: curva(inicio.y, control.y, fin.y),
    escala: t < 0.25 ? 0.9 + t : 1.15 - ((t - 0.25) / 0.75) * 0.6,
    opacidad: t <= 0.82 ? 1 : Math.max((1 - t) / 0.18, 0),
  }
}

const centro = (elemento: Element): Punto => {
  const { left, top, width, height } = elemento.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

/** A small cart flies from what was touched to the cart button in view, which the first product brings there. */
export async function volarAlCarrito(desde: Element): Promise<void> {
  if (matchMedia('(prefers-reduced-motion: reduce)').matches) return
  // Gives a button that has only just been called for a frame to appear.
  await new Promise(requestAnimationFrame)
  const boton = [...document.querySelectorAll('[data-etiqueta=Carrito]')].find(uno => uno.checkVisibility())
  if (!boton) return
  const [inicio, fin] = [centro(desde), centro(boton)]
  const ficha = document.createElement('span')
  ficha.className = 'icono icono-redondo'
  ficha.dataset.icono = 'shopping_cart'
  ficha.ariaHidden = 'true'
  const oscuro = getComputedStyle(document.documentElement).colorScheme.startsWith('dark')
  const fondo = oscuro ? '#2EC4E0' : '#0E8FA8'
  // Set off by half its size, so that `translate(x, y)` puts its centre on the point.
  ficha.style.cssText = `position:fixed;left:${-LADO / 2}px;top:${-LADO / 2}px;z-index:2000;width:${LADO}px;height:${LADO}px;
    display:grid;place-items:center;border-radius:50%;font-size:18px;pointer-events:none;background:${fondo};
    color:${oscuro ? '#001820' : '#fff'};box-shadow:0 3px 10px ${fondo}73`
  document.body.append(ficha)
  const marcos = Array.from({ length: MARCOS + 1 }, (_, i) => {
    const { x, y, escala, opacidad } = posicionVuelo(i / MARCOS, inicio, fin)
    return { transform: `translate(${x}px, ${y}px) scale(${escala})`, opacity: opacidad }
  })
  try {
    // `finished` rejects if the animation is cancelled; the token is removed then too.
    await ficha.animate(marcos, { duration: 460, easing: 'cubic-bezier(0.645, 0.045, 0.355, 1)' }).finished
  } finally {
    ficha.remove()
  }
}
