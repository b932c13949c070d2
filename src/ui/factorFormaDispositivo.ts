/** The shorter side tells a tablet from a phone that is held sideways. */
export function factorFormaDispositivo({ width, height } = globalThis.screen ?? { width: 0, height: 0 }) {
  return Math.min(width, height) >= 600 ? 'TABLET' : 'MOVIL'
}
