/** The parts of a path inside the program's folder. The same names hold on every system, so that it can move there. */
export function partesDeRuta(ruta: string): string[] {
  const partes = ruta.split('/')
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they have no place in a file name
  const valida = partes.every(p => p && p.length <= 200 && !/[\\:*?"<>|\x00-\x1f]|[. ]$/.test(p))
  if (!valida) throw new Error(`Ruta de archivo no permitida: ${ruta}`)
  return partes
}
