/** How a picture stands in its box: how much larger than it fits, and how far its middle is from that of the box. */
export interface Zoom {
  readonly escala: number
  readonly x: number
  readonly y: number
}

interface Caja {
  readonly ancho: number
  readonly alto: number
}

export interface Punto {
  readonly x: number
  readonly y: number
}

export const SIN_ZOOM: Zoom = { escala: 1, x: 0, y: 0 }
const ESCALA_MAXIMA = 5

/** From here on a drag moves the picture and no longer turns the page. */
export const estaAmpliada = ({ escala }: Zoom): boolean => escala > 1.05

export const entre = (minimo: number, valor: number, maximo: number) =>
  Math.min(maximo, Math.max(minimo, valor))

/** The edge of the picture never leaves the edge of its box. */
export function mover({ escala, x, y }: Zoom, dx: number, dy: number, { ancho, alto }: Caja): Zoom {
  const [limiteX, limiteY] = [((escala - 1) * ancho) / 2, ((escala - 1) * alto) / 2]
  return {
    escala,
    x: entre(-limiteX, x + dx, limiteX) + 0,
    y: entre(-limiteY, y + dy, limiteY) + 0,
  }
}

/** Grows or shrinks around a point, counted from the middle of the box, which stays where it is. */
export function acercar(zoom: Zoom, factor: number, punto: Punto, caja: Caja): Zoom {
  const escala = entre(1, zoom.escala * factor, ESCALA_MAXIMA)
  const k = escala / zoom.escala
  return mover(
    { escala, x: punto.x - (punto.x - zoom.x) * k, y: punto.y - (punto.y - zoom.y) * k },
    0,
    0,
    caja,
  )
}
