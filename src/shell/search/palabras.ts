import { sinAcentos } from '#ui/text/sinAcentos'

/** Letters without case and accents, digits, and one blank for everything else. */
export const normalizarBusqueda = (texto: string): string =>
  sinAcentos(texto)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()

export const partir = (texto: string): string[] => normalizarBusqueda(texto).split(' ').filter(Boolean)

const SONIDOS: readonly (readonly [RegExp, string])[] = [
  // Else it sounds like taking something away.
  [/^kits?$/, 'paquete'],
  [/ch/g, '0'],
  [/^wh?|hu(?=[aeio])/g, 'gu'],
  [/h/g, ''],
  [/ll/g, 'y'],
  [/xc|cc|x|z|c(?=[ei])/g, 's'],
  [/qu(?=[ei])|[qc]/g, 'k'],
  [/g(?=[ei])/g, 'j'],
  [/gu(?=[ei])/g, 'g'],
  [/v/g, 'b'],
  [/m(?=[bp])/g, 'n'],
  // A key held down is no word, and not the "z" of "corte z".
  [/(?!^(.)\1+$)(.)\2+/g, '$2'],
]

/** How a word sounds, in letters: who types in a hurry writes "aser", "bender" and "imbentario". */
export const sonido = (palabra: string): string =>
  /^\d/.test(palabra)
    ? palabra
    : SONIDOS.reduce((texto, [letras, suena]) => texto.replace(letras, suena), palabra)

/** Endings by their sound, the longest that leaves enough of the word counts. */
const FINALES = [
  // "cobrarle", "cambiarselo"
  /[aei]r(?:me|te|se|le|nos)?(?:l[oae]s?)?$/,
  /(?:a|ie|ye)ndo(?:me|te|se|le|nos)?(?:l[oae]s?)?$/,
  // "sesión" and "versión" are whole.
  /(?<=.{4})[ai]?sion(?:es)?$|(?<=.{3})[ai]sion(?:es)?$/,
  /(?:a|ie)ron$|[ai]ste$|[aei]mos$|[ai]d[oa]s?$|aban?$|(?:a|ie)ran?$/,
  /s?it[oa]s?$/,
  /i[oa]s?$|ian$/,
  /[aeo]s$|[ae]n$/,
  /[aeios]$/,
] as const

const MINIMO = 3

/** What related words have in common: "cobrar", "cobré" and "cobros". It needn't be a word. */
export function raizPalabra(palabra: string): string {
  const suena = sonido(palabra)
  for (const final of FINALES) {
    const raiz = suena.replace(final, '')
    if (raiz !== suena && raiz.length >= MINIMO) return raiz
  }
  return suena
}
