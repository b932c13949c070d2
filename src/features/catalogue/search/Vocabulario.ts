import { distanciaEdicion, raizDe, singularDe, sonido } from '#business/article/textosBusqueda'
import { FRACCIONES, leerUnidad, MEDIDAS_IGUALES } from './leerPalabras'
import { comoSeEscribe, sinonimosDe, sinonimosDeParecidas } from './sinonimos'
import { TextosJuntos } from './TextosJuntos'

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
  /** Of the roots, and of the words as they are written. */
  readonly mascaras: number[] = []
  readonly mascarasEscritas: number[] = []
  /** Words with letters left out: "tca". */
  private readonly contraidas: number[] = []
  private numeros = new Map<string, number>()
  private porRaiz = new Map<string, number[]>()
  private juntas: { palabras: TextosJuntos; raices: TextosJuntos } | undefined

  numero(palabra: string): number {
    const conocido = this.numeros.get(palabra)
    if (conocido !== undefined) return conocido
    const numero = this.palabras.length
    const raiz = raizDe(palabra)
    this.numeros.set(palabra, numero)
    this.palabras.push(palabra)
    this.raices.push(raiz)
    this.mascaras.push(mascaraDe(raiz))
    this.mascarasEscritas.push(mascaraDe(palabra))
    this.porRaiz.set(raiz, [...this.conRaiz(raiz), numero])
    if (palabra.length >= 3 && CONTRAIDA.test(palabra)) this.contraidas.push(numero)
    this.juntas = undefined
    return numero
  }

  conRaiz(raiz: string): readonly number[] {
    return this.porRaiz.get(raiz) ?? []
  }

  /** This very word, if any product has it. */
  escrita(palabra: string): number[] {
    const numero = this.numeros.get(palabra)
    return numero === undefined ? [] : [numero]
  }

  /** How a supplier may have written this word short. */
  abreviada(palabra: string): number[] {
    const singular = palabra.replace(/(?<=[aeiou])s$/, '')
    return [
      // "gas" and "GA-312" have one root, as "cin" and "sin" have.
      ...cortes(palabra).flatMap(corta =>
        corta.length < 4
          ? this.escrita(corta)
          : // "chico" is no "chicharrón" cut off.
            this.conRaiz(raizDe(corta)).filter(numero => CORTADA.test(this.palabras[numero]!)),
      ),
      ...(/^[a-z]{5,}$/.test(singular)
        ? this.contraidas.filter(numero => esContraccion(this.palabras[numero]!, singular))
        : []),
    ]
  }

  get textos() {
    this.juntas ??= {
      palabras: new TextosJuntos([...this.palabras]),
      raices: new TextosJuntos([...this.raices]),
    }
    return this.juntas
  }
}

/** Sizes, years and numbers of the catalogue are no words: they are the same or they aren't. */
const esSigno = (palabra: string) => /^[#@*]/.test(palabra)

/** A number ends where its digits do: 1 is one inch, and neither 1 1/2 nor 16. */
const sigueCifra = (palabra: string, inicio: string) =>
  /\d$/.test(inicio) && /\d/.test(palabra.charAt(inicio.length))

/** What a number may stand for: the year of a car, a PLU, a key of the SAT. */
function comoNumero(clave: string): string[] {
  if (!/^\d{1,8}$/.test(clave)) return []
  const anio = clave.length === 2 ? Number(clave) + (Number(clave) < 50 ? 2000 : 1900) : clave
  return [`@${anio}`, `*${clave}`]
}

/** "sapito", "bolsitas", "botecito". */
const DIMINUTIVO = /^([a-z]{3,}?)e?c?it[oa]s?$/

const DE_VERBO = /[aei](?:r|d[ao]|dora?|nte)s?$|eria$/

/** Where a supplier cuts a word off: behind letters with which no Spanish word ends. */
const CORTADA = /[bcfghjkmpqtv]$|[^aeiou][lnrsz]$/

/** How a long word may stand in a supplier's list: "pap", "deterg", "liq", "desl". */
const cortes = (clave: string) =>
  /^[a-z]{5,}$/.test(clave)
    ? Array.from({ length: clave.length - 4 }, (_, i) => clave.slice(0, i + 3)).filter(corta =>
        CORTADA.test(corta),
      )
    : []

/** No Spanish word begins like "tca", "cvza" or "fltro": letters were left out of it. */
const CONTRAIDA = /^(?!(?:[bcdfgpt]r|[bcfgp]l|ch|ll|qu|sh|ps)?[aeiouy])[b-df-hj-np-tv-z]{2,}[a-z]*$/

/** "tca" is "tuerca", and "fltro" "filtro": some of its letters in their order, with the first and the last two. */
function esContraccion(corta: string, larga: string): boolean {
  if (corta[0] !== larga[0] || corta.slice(-2) !== larga.slice(-2) || corta.length >= larga.length)
    return false
  let i = 0
  for (const letra of larga) if (letra === corta[i]) i++
  return i === corta.length
}

type Anotar = (numeros: readonly number[], nivel: number) => void

/** One word of a search, with all words of the products that it may mean; remembered between keystrokes. */
export class TerminoBuscado {
  /** By the number of the word, one of `NIVEL`. */
  niveles: ReadonlyMap<number, number> = new Map()
  private conocidas = -1

  constructor(
    private readonly vocabulario: Vocabulario,
    readonly clave: string,
    /**
     * The same word as it was asked for before, when nothing had it. This one also takes a slip, or a piece of something longer; the
     * next one abbreviations that may stand for something else: other words of the search must bear them out.
     */
    private readonly antes?: TerminoBuscado,
  ) {}

  get perdona(): boolean {
    return this.antes !== undefined
  }

  /** Products may have brought new words. */
  actualizar(): this {
    const cuantas = this.vocabulario.palabras.length
    if (this.conocidas !== cuantas) this.niveles = this.juzgar()
    this.conocidas = cuantas
    return this
  }

  private juzgar(): Map<number, number> {
    const { antes, clave } = this
    const niveles = new Map(antes?.actualizar().niveles)
    const anotar: Anotar = (numeros, nivel) => {
      for (const numero of numeros) if (nivel > (niveles.get(numero) ?? 0)) niveles.set(numero, nivel)
    }
    if (!antes) this.entender(anotar)
    else if (esSigno(clave)) return niveles
    else if (antes.perdona) this.adivinar(anotar)
    else this.perdonar(anotar)
    return niveles
  }

  private entender(anotar: Anotar) {
    const { clave, vocabulario } = this
    const { palabras, textos } = vocabulario
    const raiz = raizDe(clave)
    const unidad = leerUnidad(clave)
    const iguales = unidad ? [unidad.clave] : (MEDIDAS_IGUALES.get(clave) ?? comoNumero(clave))
    for (const igual of iguales) anotar(vocabulario.conRaiz(igual), NIVEL.IGUAL)
    for (const otra of FRACCIONES.get(clave) ?? []) anotar(vocabulario.conRaiz(otra), NIVEL.SINONIMO)
    if (unidad) anotar(vocabulario.conRaiz(unidad.corto), NIVEL.EMPIEZA)
    for (const numero of vocabulario.conRaiz(raiz)) {
      const palabra = palabras[numero]!
      const igual = singularDe(palabra) === singularDe(clave)
      // "pap" is no other form of "papas", only the beginning of something.
      const otraForma =
        palabra.length < clave.length && /[^aeious]$/.test(palabra) ? NIVEL.SINONIMO : NIVEL.RAIZ
      anotar([numero], palabra === clave ? NIVEL.EXACTA : igual ? NIVEL.IGUAL : otraForma)
    }
    for (const sinonimo of sinonimosDe(raiz)) anotar(vocabulario.conRaiz(sinonimo), NIVEL.SINONIMO)
    if (esSigno(clave)) return

    const empiezan = textos.palabras.con(`\n${clave}`)
    anotar(
      empiezan.filter(numero => !sigueCifra(palabras[numero]!, clave)),
      NIVEL.EMPIEZA,
    )
    // "201" on the way to 2012.
    if (/^(19|20)\d$/.test(clave)) anotar(textos.palabras.con(`\n@${clave}`), NIVEL.EMPIEZA)
    if (/^[a-z]{3,}$/.test(clave)) anotar(textos.raices.con(`\n${sonido(clave)}`), NIVEL.EMPIEZA)
    if (clave.length >= 4) anotar(textos.palabras.con(clave), NIVEL.DENTRO)
    anotar(vocabulario.abreviada(clave), NIVEL.SINONIMO)
    const chiquita = DIMINUTIVO.exec(clave)?.[1]
    if (chiquita) anotar(vocabulario.conRaiz(raizDe(`${chiquita}o`)), NIVEL.DENTRO)
    // "cortar" and "corte", but no "salsa" for the "salcicha".
    for (let largo = Math.max(4, raiz.length - 2); DE_VERBO.test(clave) && largo < raiz.length; largo++)
      anotar(vocabulario.conRaiz(raiz.slice(0, largo)), NIVEL.DENTRO)
  }

  private perdonar(anotar: Anotar) {
    const { clave, vocabulario } = this
    const raiz = raizDe(clave)
    anotar(this.errores(raiz), NIVEL.ERROR)
    if (/^[a-z]{5,}$/.test(clave))
      for (const sinonimo of sinonimosDeParecidas(raiz)) anotar(vocabulario.conRaiz(sinonimo), NIVEL.ERROR)
  }

  /** "hombre" for the "CAB", "direccion" for the "DIR". */
  private adivinar(anotar: Anotar) {
    const { clave, vocabulario } = this
    for (const sinonimo of sinonimosDe(raizDe(clave)))
      anotar(vocabulario.abreviada(comoSeEscribe(sinonimo)), NIVEL.DENTRO)
    if (/^[a-z]{6,}$/.test(clave)) anotar(vocabulario.escrita(clave.slice(0, 3)), NIVEL.DENTRO)
  }

  /** A letter wrong, missing, too many or in its neighbour's place; two in a long word. What has a digit in it is no slip: 12 isn't 14. */
  private errores(raiz: string): number[] {
    const { clave } = this
    const { palabras, raices, mascaras, mascarasEscritas } = this.vocabulario
    const maximo = clave.length >= 8 ? 2 : 1
    const [mascara, escrita] = [mascaraDe(raiz), mascaraDe(clave)]
    const hallados: number[] = []
    if (clave.length < 4 || /\d/.test(clave)) return hallados
    for (let i = 0; i < palabras.length; i++) {
      const [palabra, suya] = [palabras[i]!, raices[i]!]
      const puedeSonar =
        Math.abs(raiz.length - suya.length) <= maximo && cuantosBits(mascara ^ mascaras[i]!) <= 2 * maximo
      // "corlola" sounds quite unlike "corolla", and "glatina" unlike "gelatina".
      const puedeEscribirse =
        Math.abs(clave.length - palabra.length) <= 1 && cuantosBits(escrita ^ mascarasEscritas[i]!) <= 2
      if ((!puedeSonar && !puedeEscribirse) || palabra.length < 4 || /[^a-z]/.test(palabra)) continue
      const suenaAsi =
        puedeSonar &&
        distanciaEdicion(raiz, suya) <= maximo &&
        distanciaEdicion(singularDe(clave), singularDe(palabra)) <= maximo
      if (suenaAsi || (puedeEscribirse && distanciaEdicion(clave, palabra) === 1)) hallados.push(i)
    }
    return hallados
  }
}
