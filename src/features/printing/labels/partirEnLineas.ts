/** At most so many lines that fit, broken between words; longer words are cut, and so is the rest. */
export function partirEnLineas(texto: string, cabe: (linea: string) => boolean, maximo: number): string[] {
  const palabras = texto.split(/\s+/).filter(Boolean)
  const lineas: string[] = []
  let actual = ''
  while (palabras.length && lineas.length < maximo) {
    const palabra = palabras.shift()!
    const junta = actual ? `${actual} ${palabra}` : palabra
    if (cabe(junta)) {
      actual = junta
      continue
    }
    if (actual) lineas.push(actual)
    actual = ''
    if (cabe(palabra)) {
      actual = palabra
      continue
    }
    let letras = palabra.length - 1
    while (letras > 0 && !cabe(palabra.slice(0, letras))) letras--
    if (letras === 0) break
    lineas.push(palabra.slice(0, letras))
    palabras.unshift(palabra.slice(letras))
  }
  return [...lineas, actual].filter(Boolean).slice(0, maximo)
}
