export const TITULOS = ['', 'Ing.', 'Tec.', 'Lic.', 'Arq.', 'Dr.', 'Srita.', 'Secretaria']

/** The longest first: "Secretaria" isn't taken for something shorter. */
const FORMAS = TITULOS.filter(Boolean)
  .sort((a, b) => b.length - a.length)
  // One without a point must end there: SECRETARIADO TÉCNICO is no title.
  .map(titulo => ({
    titulo,
    patron: new RegExp(`^${titulo.replace('.', '\\.')}${titulo.endsWith('.') ? '' : '(?=[\\s.]|$)'}`, 'i'),
  }))

/** "LIC. JUAN PEREZ" is "Lic." and "JUAN PEREZ". */
export function separarTituloDeNombre(texto: string): { titulo: string; nombre: string } {
  const entero = texto.trim()
  for (const { titulo, patron } of FORMAS)
    if (patron.test(entero))
      return { titulo, nombre: entero.replace(patron, '').trim().replace(/^\./, '').trim() }
  return { titulo: '', nombre: entero }
}

/** Nobody is called by a title alone. */
export function unirTituloYNombre(titulo: string, nombre: string): string {
  const limpio = nombre.trim()
  return limpio && `${titulo.trim()} ${limpio}`.trim()
}
