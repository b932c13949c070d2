import { leerUnidad, MEDIDAS_IGUALES } from './leerPalabras'
import { sinonimosDe } from './sinonimos'
import { distanciaEdicion, raizDe, singularDe, sonido } from './textosBusqueda'

/** How well a word of a product fits a word of a search, the best last. */
export const NIVEL = {
  ERROR: 1,
  DENTRO: 2,
  SINONIMO: 3,
  EMPIEZA: 4,
  /** "chica" for "chico". */
  RAIZ: 5,
  /** "olla" for "oyas", 13 mm for 1/2". */
  IGUAL: 6,
  EXACTA: 7,
} as const

/** Which letters a word has, a bit for each: two words with many other letters aren't one with a slip. */
function mascaraDe(palabra: string): number {
  let mascara = 0
  for (let i = 0; i < palabra.length; i++) mascara |= 1 << (palabra.charCodeAt(i) & 31)
  return mascara
}

function cuantosBits(numero: number): number {
  let bits = 0
  for (let resto = numero; resto !== 0; resto &= resto - 1) bits++
  return bits
}

/** All words of all products, each kept once, so that a term is compared with a word and not with 50,000 texts. */
export class Vocabulario {
  readonly palabras: string[] = []
  readonly raices: string[] = []
  readonly mascaras: number[] = []
  private numeros = new Map<string, number>()

  numero(palabra: string): number {
    const conocido = this.numeros.get(palabra)
    if (conocido !== undefined) return conocido
    const numero = this.palabras.length
    const raiz = raizDe(palabra)
    this.numeros.set(palabra, numero)
    this.palabras.push(palabra)
    this.raices.push(raiz)
    this.mascaras.push(mascaraDe(raiz))
    return numero
  }
}

/** Sizes, years and numbers of the catalogue are no words: they are the same or they aren't. */
const esSigno = (palabra: string) => /^[#@*]/.test(palabra)

/** A number ends where its digits do: 1 is one inch, and neither 1 1/2 nor 16. */
const sigueCifra = (palabra: string, inicio: string) =>
  /\d$/.test(inicio) && /\d/.test(palabra.charAt(inicio.length))

/** "cortar" and "corte". */
const terminaDistinto = (uno: string, otro: string) =>
  uno.length >= 4 && otro.startsWith(uno) && otro.length - uno.length <= 2

/** What a number may stand for: the year of a car, a PLU, a key of the SAT. */
function comoNumero(clave: string): string[] {
  if (!/^\d{1,8}$/.test(clave)) return []
  const anio = clave.length === 2 ? Number(clave) + (Number(clave) < 50 ? 2000 : 1900) : clave
  return [`@${anio}`, `*${clave}`]
}

/** One word of a search, judged against every word of the products once and remembered between keystrokes. */
export class TerminoBuscado {
  /** One of `NIVEL` for each word of the vocabulary; 0 where it is another one. */
  niveles = new Uint8Array(0)
  private juzgadas = 0
  private readonly raiz: string
  private readonly oido: string
  private readonly mascara: number
  private readonly iguales: ReadonlySet<string>
  private readonly unidad: string | undefined
  private readonly sinonimos: ReadonlySet<string>

  constructor(
    private readonly vocabulario: Vocabulario,
    readonly clave: string,
    /** Also a slip, or a piece of something longer: for when nothing has the word itself. */
    readonly perdona: boolean,
  ) {
    const unidad = leerUnidad(clave)
    this.raiz = raizDe(clave)
    this.oido = /^[a-z]{3,}$/.test(clave) ? sonido(clave) : clave
    this.mascara = mascaraDe(this.raiz)
    this.iguales = new Set(unidad ? [unidad.clave] : (MEDIDAS_IGUALES.get(clave) ?? comoNumero(clave)))
    this.unidad = unidad?.corto
    this.sinonimos = sinonimosDe(this.raiz)
  }

  /** Judges the words that came since the last search. */
  actualizar(): this {
    const { palabras } = this.vocabulario
    if (this.juzgadas === palabras.length) return this
    const niveles = new Uint8Array(palabras.length)
    niveles.set(this.niveles)
    for (let i = this.juzgadas; i < palabras.length; i++) niveles[i] = this.juzgar(i)
    this.niveles = niveles
    this.juzgadas = palabras.length
    return this
  }

  private juzgar(i: number): number {
    const { clave, raiz, oido, sinonimos } = this
    const palabra = this.vocabulario.palabras[i]!
    const suya = this.vocabulario.raices[i]!
    if (palabra === clave) return NIVEL.EXACTA
    if (this.iguales.has(palabra)) return NIVEL.IGUAL
    if (sinonimos.has(suya)) return NIVEL.SINONIMO
    // "201" on the way to 2012.
    if (/^(19|20)\d$/.test(clave) && palabra.startsWith(`@${clave}`)) return NIVEL.EMPIEZA
    if (esSigno(palabra) || esSigno(clave)) return 0
    if (suya === raiz) return singularDe(palabra) === singularDe(clave) ? NIVEL.IGUAL : NIVEL.RAIZ
    if (palabra === this.unidad) return NIVEL.EMPIEZA
    if (palabra.startsWith(clave) ? !sigueCifra(palabra, clave) : suya.startsWith(oido)) return NIVEL.EMPIEZA
    if (clave.length >= 4 && (palabra.includes(clave) || terminaDistinto(suya, raiz))) return NIVEL.DENTRO
    return this.perdona && this.esError(i) ? NIVEL.ERROR : 0
  }

  /** A letter wrong, missing or too many; two in a long word. What has a digit in it is no slip: 12 isn't 14. */
  private esError(i: number): boolean {
    const { clave, raiz, mascara } = this
    const { palabras, raices, mascaras } = this.vocabulario
    const maximo = clave.length >= 8 ? 2 : 1
    const suya = raices[i]!
    if (clave.length < 4 || palabras[i]!.length < 4 || Math.abs(raiz.length - suya.length) > maximo)
      return false
    if (cuantosBits(mascara ^ mascaras[i]!) > 2 * maximo) return false
    if (/\d/.test(clave + suya) || distanciaEdicion(raiz, suya) > maximo) return false
    return distanciaEdicion(singularDe(clave), singularDe(palabras[i]!)) <= maximo
  }
}
