import { leerTelefono } from '../fields/leerTelefono'
import { sinAcentos } from '../text/sinAcentos'

/** Most texts have nothing to simplify but their case, and there are a hundred thousand of them. */
const simplificar = (texto: string) =>
  /^[\x20-\x7e]*$/.test(texto) ? texto.toLowerCase() : sinAcentos(texto)

/** One text of all that a record may be found by, a line for each; numbers are amounts. */
export const textoBuscable = (partes: readonly (string | number | undefined)[]): string =>
  simplificar(
    partes
      .map(parte => (typeof parte === 'number' ? parte.toFixed(2) : parte?.trim()))
      .filter(Boolean)
      .join('\n'),
  )

/** "$1,250.50", "(33) 1234-5678" and "#48213" as they are stored. A "#8" is a size. */
const soloNumero = (palabra: string) =>
  /^([$(+]*|#(?=\d{4}))\d[\d,.()-]*$/.test(palabra) ? palabra.replace(/[^\d.]/g, '') : palabra

/** "+52 222 123 4567", as a chat has it: a number of this country is stored without its prefix. */
function telefonoPegado(busqueda: string): string | undefined {
  const { local, pais } = leerTelefono(/^[+\d\s().-]+$/.test(busqueda) ? busqueda : '')
  return pais && local
}

/** Tells whether a text from `textoBuscable` holds every word, in any order; nothing for an empty search. */
export function prepararBusqueda(busqueda: string): ((texto: string) => boolean) | undefined {
  const palabras = simplificar(busqueda).replace(/\$\s+/g, '$').split(/\s+/).filter(Boolean)
  if (!palabras.length) return undefined
  const formas = palabras.map(palabra => [...new Set([palabra, soloNumero(palabra)])])
  const telefono = telefonoPegado(busqueda)
  return texto =>
    formas.every(forma => forma.some(palabra => texto.includes(palabra))) ||
    (telefono !== undefined && texto.includes(telefono))
}

/**
 * Who is called just what was typed comes first, then whose name begins with it ("arroz 2" before an "arroz 1" whose code
 * has a 2), then those who have its words somewhere: Enter takes the first.
 */
export function llamadosPrimero<T>(
  hallados: readonly T[],
  busqueda: string,
  textoDe: (uno: T) => string,
): readonly T[] {
  const nombre = `\n${simplificar(busqueda).trim().replace(/\s+/g, ' ')}`
  const grupos: [T[], T[], T[]] = [[], [], []]
  for (const uno of hallados) {
    const texto = `\n${textoDe(uno)}\n`
    grupos[texto.includes(`${nombre}\n`) ? 0 : texto.includes(`${nombre} `) ? 1 : 2].push(uno)
  }
  return grupos.some(({ length }) => length === hallados.length) ? hallados : grupos.flat()
}
