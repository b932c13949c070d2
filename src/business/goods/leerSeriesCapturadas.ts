/** Serial numbers as they are typed or scanned, one below the other or with commas: each once, as it is kept. */
export const leerSeriesCapturadas = (texto: string): string[] => [
  ...new Set(
    texto
      .split(/[\n\r,;]+/)
      .map(serie => serie.replace(/\s+/g, '').toUpperCase())
      .filter(Boolean),
  ),
]
