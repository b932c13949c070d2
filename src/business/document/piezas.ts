import type { LineaDocumento } from './LineaDocumento'

interface Pieza {
  readonly idArticulo?: number
  readonly cantidad: number
}

/** All that went out with these lines, the parts of kits too. */
export const piezas = (
  lineas: readonly (Pieza & Pick<LineaDocumento, 'componentesKit'>)[],
): readonly Pieza[] =>
  lineas
    .flatMap((linea): readonly Pieza[] => linea.componentesKit ?? [linea])
    .filter(({ cantidad }) => cantidad > 0)
