import { TALLAS_EN_PALABRAS } from './palabrasTalla'

/** What suppliers write short, and nobody asks for so. Cut words such as "deterg" are found without being here. */
const ABREVIADAS: Readonly<Record<string, string>> = {
  tras: 'trasera',
  der: 'derecha',
  bco: 'blanco',
  bca: 'blanca',
  ngo: 'negro',
  nga: 'negra',
  gde: 'grande',
  jgo: 'juego',
  'm/l': 'manga larga',
  'm/c': 'manga corta',
  ...Object.fromEntries(
    Object.entries(TALLAS_EN_PALABRAS).map(([talla, palabras]) => [talla.toLowerCase(), palabras]),
  ),
}

/** A letter behind a number is its unit, and one beside a slash another abbreviation. */
const BUSCADAS = new RegExp(
  `(?<![\\w/]|[\\d"] )(?:${Object.keys(ABREVIADAS)
    .sort((a, b) => b.length - a.length)
    .join('|')})(?![\\w/])`,
  'g',
)

/** "T10" on a label is size 10, "R13" a rim of 13 inches, and "2 1/2 KG" are nails of that length, by the kilo. */
const NUMERADAS = /\b([tr])(\d\d?)\b|\b\d \d\/\d+(?= kg\b)/g

/** "DISCO DEL TSURU": in a shop that sells parts it is the front one, and a juice elsewhere. */
export const palabraDeParte = (nombre: string): string => (/\bdel\b/i.test(nombre) ? 'delantera' : '')

/** The whole words for what is abbreviated in a name of the catalogue. */
export function palabrasAbreviadas(nombre: string): string {
  const texto = nombre.toLowerCase()
  const palabras = texto.match(BUSCADAS)?.map(escrita => ABREVIADAS[escrita]) ?? []
  if (/\d/.test(texto))
    for (const [todo, letra, numero] of texto.matchAll(NUMERADAS))
      palabras.push(letra ? `${letra === 'r' ? 'rin ' : ''}${numero}` : todo)
  return palabras.join(' ')
}
