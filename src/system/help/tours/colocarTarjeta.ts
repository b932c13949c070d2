import type { Recuadro } from '#nav/keyboard/parteQueSeVe'

const MARGEN = 14
const SEPARACION = 12
/** How closely the window is searched for room. */
const PASO = 16

interface Medida {
  ancho: number
  alto: number
}

interface Punto {
  x: number
  y: number
}

const cubre = (a: Recuadro, b: Recuadro): number =>
  Math.max(0, Math.min(a.right, b.right) - Math.max(a.left, b.left)) *
  Math.max(0, Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top))

const entre = (valor: number, minimo: number, maximo: number) => Math.max(minimo, Math.min(valor, maximo))

/** Of all places up to `limite` that are free the one nearest to `meta`. */
function buscarLibre(limite: Punto, meta: Punto, libre: (punto: Punto) => boolean): Punto | undefined {
  let cercano: Punto | undefined
  let menor = Number.POSITIVE_INFINITY
  for (let { x } = limite; x >= MARGEN; x -= PASO)
    for (let { y } = limite; y >= MARGEN; y -= PASO) {
      const lejos = Math.hypot(x - meta.x, y - meta.y)
      if (lejos >= menor || !libre({ x, y })) continue
      menor = lejos
      cercano = { x, y }
    }
  return cercano
}

/**
 * Where a card of that size stands beside its control and covers nothing that is needed: below it, above, to a side, else
 * in the nearest place that is free; without a control as far down and to the right as it can. `libre` is false where it
 * covers something everywhere.
 */
export function colocarTarjeta(
  { ancho, alto }: Medida,
  ventana: Medida,
  ancla: Recuadro | undefined,
  ocupados: readonly Recuadro[],
): Punto & { libre: boolean } {
  const esquina = {
    x: Math.max(MARGEN, ventana.ancho - ancho - MARGEN),
    y: Math.max(MARGEN, ventana.alto - alto - MARGEN),
  }
  const evitar = ancla ? [ancla, ...ocupados] : ocupados
  const tapa = ({ x, y }: Punto) => {
    const suyo = { left: x, top: y, right: x + ancho, bottom: y + alto }
    return evitar.reduce((suma, otro) => suma + cubre(suyo, otro), 0)
  }
  const meta = ancla
    ? { x: (ancla.left + ancla.right - ancho) / 2, y: (ancla.top + ancla.bottom - alto) / 2 }
    : esquina
  const junto = ancla
    ? [
        { x: meta.x, y: ancla.bottom + SEPARACION },
        { x: meta.x, y: ancla.top - alto - SEPARACION },
        { x: ancla.right + SEPARACION, y: ancla.top },
        { x: ancla.left - ancho - SEPARACION, y: ancla.top },
      ]
    : [esquina]
  const sitios = junto.map(({ x, y }) => ({
    x: entre(x, MARGEN, esquina.x),
    y: entre(y, MARGEN, esquina.y),
  }))
  const libre =
    sitios.find(sitio => tapa(sitio) === 0) ?? buscarLibre(esquina, meta, sitio => tapa(sitio) === 0)
  const { x, y } = libre ?? sitios.reduce((uno, otro) => (tapa(otro) < tapa(uno) ? otro : uno))
  return { x: Math.round(x), y: Math.round(y), libre: libre !== undefined }
}
