import type { Recuadro } from '#nav/keyboard/parteQueSeVe'

const MARGEN = 14
const SEPARACION = 12

interface Medida {
  ancho: number
  alto: number
}

const cubre = (a: Recuadro, b: Recuadro): number =>
  Math.max(0, Math.min(a.right, b.right) - Math.max(a.left, b.left)) *
  Math.max(0, Math.min(a.bottom, b.bottom) - Math.max(a.top, b.top))

const entre = (valor: number, minimo: number, maximo: number) => Math.max(minimo, Math.min(valor, maximo))

/**
 * Where a card of that size stands beside its control and covers nothing that is needed: below it, above, to a side,
 * else in a corner of the window. `libre` is false where it covers something everywhere.
 */
export function colocarTarjeta(
  tarjeta: Medida,
  ventana: Medida,
  ancla: Recuadro | undefined,
  ocupados: readonly Recuadro[],
): { x: number; y: number; libre: boolean } {
  const { ancho, alto } = tarjeta
  const [derecha, abajo] = [ventana.ancho - ancho - MARGEN, ventana.alto - alto - MARGEN]
  const esquina = { left: derecha, top: abajo, right: derecha + ancho, bottom: abajo + alto }
  const pie = ocupados.filter(otro => cubre(esquina, otro) > 0).map(({ top }) => top)
  const esquinas = [
    [derecha, abajo],
    // Over the bars at the foot: what a page begins with is needed more than what it ends with.
    [derecha, Math.min(...pie) - alto - SEPARACION],
    [derecha, MARGEN],
    [MARGEN, abajo],
    [MARGEN, MARGEN],
    ...ocupados.flatMap(({ top, bottom }) => [
      [derecha, top - alto - SEPARACION],
      [derecha, bottom + SEPARACION],
    ]),
  ] as const
  const juntas = ancla
    ? [
        [(ancla.left + ancla.right - ancho) / 2, ancla.bottom + SEPARACION],
        [(ancla.left + ancla.right - ancho) / 2, ancla.top - alto - SEPARACION],
        [ancla.right + SEPARACION, ancla.top],
        [ancla.left - ancho - SEPARACION, ancla.top],
        // Its control may stand in a column where all is needed.
        ...ocupados.map(({ left }) => [left - ancho - SEPARACION, ancla.top]),
      ]
    : []
  const evitar = ancla ? [ancla, ...ocupados] : ocupados
  const lugares = [...juntas, ...esquinas].map(([x = 0, y = 0]) => {
    const lugar = {
      x: entre(x, MARGEN, Math.max(MARGEN, derecha)),
      y: entre(y, MARGEN, Math.max(MARGEN, abajo)),
    }
    const suyo = { left: lugar.x, top: lugar.y, right: lugar.x + ancho, bottom: lugar.y + alto }
    return { ...lugar, tapa: evitar.reduce((suma, otro) => suma + cubre(suyo, otro), 0) }
  })
  const mejor = lugares.reduce((uno, otro) => (otro.tapa < uno.tapa ? otro : uno))
  return { x: Math.round(mejor.x), y: Math.round(mejor.y), libre: mejor.tapa === 0 }
}
