import { TALLAS_EN_PALABRAS } from './palabrasTalla'

/** What suppliers write short, and nobody asks for so. Cut words such as "deterg" are found without being here. */
const ABREVIADAS: Readonly<Record<string, string>> = {
  acte: 'aceite',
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

const cualquiera = (palabras: readonly string[]) => palabras.toSorted((a, b) => b.length - a.length).join('|')
const escritas = Object.keys(ABREVIADAS)

/** A letter or two behind a number are its unit, and beside a slash another abbreviation. */
const BUSCADAS = new RegExp(
  `(?<![\\w/])(?:(?<![\\d"] )(?:${cualquiera(escritas.filter(({ length }) => length < 3))})|${cualquiera(escritas.filter(({ length }) => length >= 3))})(?![\\w/])`,
  'g',
)

/** "T10" on a label is size 10, "R13" a rim of 13 inches, "C12" a gauge, and "2 1/2 KG" are nails of that length, by the kilo. */
const NUMERADAS = /\b([trc])(\d\d?)\b|\b\d \d\/\d+(?= kg\b)/g
const DE_LETRA: Readonly<Record<string, string>> = { t: '', r: 'rin ', c: 'calibre ' }

/** "DISCO DEL TSURU": in a shop that sells parts it is the front one, and a juice elsewhere. */
export const palabraDeParte = (nombre: string): string => (/\bdel\b/i.test(nombre) ? 'delantera' : '')

/** The whole words for what is abbreviated in a name of the catalogue. */
export function palabrasAbreviadas(nombre: string): string {
  const texto = nombre.toLowerCase()
  const palabras = texto.match(BUSCADAS)?.map(escrita => ABREVIADAS[escrita]) ?? []
  if (/\bs\/[a-z]{3}/.test(texto)) palabras.push('sin')
  if (/\d/.test(texto))
    for (const [todo, letra, numero] of texto.matchAll(NUMERADAS))
      palabras.push(letra ? `${DE_LETRA[letra]}${numero}` : todo)
  return palabras.join(' ')
}
