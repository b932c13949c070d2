/** Widths of Helvetica's bold letters at size 1: what isn't here is about as wide as a small letter. */
const ANCHOS: [RegExp, number][] = [
  [/[.,:;|!' iIljtf()\-/]/g, 0.3],
  [/[MWmw@%]/g, 0.89],
  [/[A-ZÁÉÍÓÚÑÜ]/g, 0.7],
  [/./g, 0.57],
]

/** Of a line at size 1. */
export function anchoTexto(texto: string): number {
  let ancho = 0
  let resto = texto
  for (const [letras, medida] of ANCHOS) {
    ancho += (resto.match(letras)?.length ?? 0) * medida
    resto = resto.replace(letras, '')
  }
  return ancho
}

/** The largest size, up to the wanted one, at which each of these texts fits on a line. */
export function tamanoQueCabe(textos: readonly string[], ancho: number, tamano: number): number {
  const mayor = Math.max(0.1, ...textos.map(anchoTexto))
  return Math.min(tamano, Math.floor((ancho / mayor) * 10) / 10)
}
