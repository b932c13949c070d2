export interface Recuadro {
  left: number
  top: number
  right: number
  bottom: number
}

const cruzar = (a: Recuadro, b: Recuadro): Recuadro => ({
  left: Math.max(a.left, b.left),
  top: Math.max(a.top, b.top),
  right: Math.min(a.right, b.right),
  bottom: Math.min(a.bottom, b.bottom),
})

/** What the elements around it leave room for; each is measured once for many. */
function recorteDe(elemento: Element | null, recortes: Map<Element, Recuadro>): Recuadro {
  const ventana = { left: 0, top: 0, right: innerWidth, bottom: innerHeight }
  if (!elemento) return ventana
  const sabido = recortes.get(elemento)
  if (sabido) return sabido
  const { overflow, position } = getComputedStyle(elemento)
  // A dialog lies over the page, whatever it hangs in.
  const fuera = position === 'fixed' ? ventana : recorteDe(elemento.parentElement, recortes)
  const corta = overflow !== 'visible'
  const nuevo = corta ? cruzar(fuera, elemento.getBoundingClientRect()) : fuera
  recortes.set(elemento, nuevo)
  return nuevo
}

/** The part of an element that is within the window and not scrolled away; turned inside out where nothing is left. */
export const parteQueSeVe = (elemento: Element, recortes = new Map<Element, Recuadro>()): Recuadro =>
  cruzar(elemento.getBoundingClientRect(), recorteDe(elemento.parentElement, recortes))
