const leerTodas = (texto: string): string[] =>
  texto
    .split(/[\n\r,;]+/)
    .map(serie => serie.replace(/\s+/g, '').toUpperCase())
    .filter(Boolean)

/** Serial numbers as they are typed or scanned, one below the other or with commas: each once, as it is kept. */
export const leerSeriesCapturadas = (texto: string): string[] => [...new Set(leerTodas(texto))]

/** How many there are, of as many as there should be, and which were scanned twice. */
export function contarSeries(texto: string, piezas?: string): string {
  const todas = leerTodas(texto)
  const repetidas = [...new Set(todas.filter((serie, i) => todas.indexOf(serie) !== i))]
  const cuantas = new Set(todas).size
  return [
    piezas ? `${cuantas} de ${piezas}` : `Van ${cuantas}`,
    repetidas.length ? `dos veces: ${repetidas.join(', ')}` : '',
  ]
    .filter(Boolean)
    .join(' · ')
}
