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

/**
 * In the first of these letters in which nothing of it is cut off, else in the first of all. What tells two packages apart
 * ("500 g") stands at the end of their names.
 */
export function partirEntero<Letra>(
  texto: string,
  letras: readonly [Letra, ...Letra[]],
  partir: (letra: Letra) => string[],
): { letra: Letra; lineas: string[] } {
  const entero = texto.split(/\s+/).filter(Boolean).join(' ')
  for (const letra of letras) {
    const lineas = partir(letra)
    if (lineas.join(' ') === entero) return { letra, lineas }
  }
  return { letra: letras[0], lineas: partir(letras[0]) }
}
