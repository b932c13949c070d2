import { normalizarTexto, quitarAcentos } from '#business/article/textosBusqueda'

/** The text as a search compares it, and for each of its letters the place it came from. */
function normalizarConMapa(texto: string): { limpio: string; lugares: number[] } {
  let limpio = ''
  const lugares: number[] = []
  for (let i = 0; i < texto.length; i++) {
    for (const letra of quitarAcentos(texto.charAt(i).toLowerCase())) {
      limpio += letra
      lugares.push(i)
    }
  }
  return { limpio, lugares: [...lugares, texto.length] }
}

/** Where a search text stands in another one, case and accents aside: pairs of start and end. */
export function rangosCoincidencia(texto: string, busqueda: string): [inicio: number, fin: number][] {
  const q = normalizarTexto(busqueda)
  if (!q || !texto) return []
  const { limpio, lugares } = normalizarConMapa(texto)
  const rangos: [number, number][] = []
  for (let i = limpio.indexOf(q); i >= 0; i = limpio.indexOf(q, i + q.length)) {
    rangos.push([lugares[i]!, lugares[i + q.length]!])
  }
  return rangos
}
