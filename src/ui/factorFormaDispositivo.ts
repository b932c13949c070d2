type Medidas = Pick<Screen, 'width' | 'height'>

/** The shorter side tells a tablet from a phone that is held sideways. */
export function factorFormaDispositivo(
  { width, height }: Medidas = globalThis.screen ?? { width: 0, height: 0 },
): 'TABLET' | 'MOVIL' {
  return Math.min(width, height) >= 600 ? 'TABLET' : 'MOVIL'
}
