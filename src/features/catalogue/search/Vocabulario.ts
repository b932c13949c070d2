import {
  baseMegapixeles,
  distanciaEdicion,
  esUnidadMegapixel,
  UNIDADES_MEGAPIXEL,
  variantesMegapixeles,
} from './textosBusqueda'

/** What a word may be to a term of a search; `juzgar` sets these bits for each word. */
export const CONTIENE = 1
export const PARECE = 2
export const PARECE_CODIGO = 4
/** A loose "mp" or "mega": may complete a number that stands elsewhere. */
export const UNIDAD = 8
/** Holds the term itself, not one of its expansions. */
export const LITERAL = 16

/** Which characters a word has, in 32 bits; a missing bit rules most words out without looking at them. */
export function mascaraDe(palabra: string): number {
  let mascara = 0
  for (let i = 0; i < palabra.length; i++) {
    const codigo = palabra.charCodeAt(i)
    // Ten bits for the digits, the other 22 for the letters.
    mascara |= 1 << (codigo < 58 ? codigo - 48 : 10 + ((codigo - 97) % 22))
  }
  return mascara
}

/** All words of all products, each kept once, so that a term is compared with a word and not with 50,000 texts. */
export class Vocabulario {
  readonly palabras: string[] = []
  largos = new Uint8Array(4096)
  mascaras = new Int32Array(4096)
  private numeros = new Map<string, number>()

  numero(palabra: string): number {
    const conocido = this.numeros.get(palabra)
    if (conocido !== undefined) return conocido
    const numero = this.palabras.length
    if (numero === this.largos.length) {
      this.largos = ampliar(this.largos, numero * 2)
      this.mascaras = ampliar(this.mascaras, numero * 2)
    }
    this.numeros.set(palabra, numero)
    this.palabras.push(palabra)
    this.largos[numero] = Math.min(palabra.length, 255)
    this.mascaras[numero] = mascaraDe(palabra)
    return numero
  }
}

function ampliar<T extends Uint8Array | Int32Array>(tabla: T, largo: number): T {
  const nueva = new (tabla.constructor as new (n: number) => T)(largo)
  nueva.set(tabla)
  return nueva
}

/** One term of a search with its expansions, judged against every word once and remembered between keystrokes. */
export class TerminoBuscado {
  /** Bits of `CONTIENE` … for each word. */
  juicios = new Uint8Array(0)
  /** Expansions that no single word can hold, such as "3/16". */
  readonly frases: string[]
  readonly base: string | undefined
  private juzgadas = 0

  constructor(
    private vocabulario: Vocabulario,
    readonly texto: string,
    private expansiones: readonly string[],
    readonly marca: boolean,
  ) {
    this.frases = expansiones.filter(e => e.length >= 4 && /[^a-z0-9]/.test(e))
    this.base = baseMegapixeles(texto)
  }

  /** Judges the words that came since the last search. */
  actualizar(): this {
    const { palabras, largos, mascaras } = this.vocabulario
    const desde = this.juzgadas
    const hasta = palabras.length
    if (desde === hasta) return this
    if (this.juicios.length < hasta) this.juicios = ampliar(this.juicios, largos.length)
    const { juicios, texto } = this
    this.juzgadas = hasta

    const marcar = (patron: string, alcanza: (palabra: string) => number) => {
      const mascara = mascaraDe(patron)
      const largo = patron.length
      for (let i = desde; i < hasta; i++) {
        if ((mascara & ~mascaras[i]!) === 0 && largos[i]! >= largo) juicios[i]! |= alcanza(palabras[i]!)
      }
    }
    marcar(texto, palabra => (palabra.includes(texto) ? CONTIENE | LITERAL : 0))
    for (const e of this.expansiones) {
      if (e === texto || /[^a-z0-9]/.test(e)) continue
      if (e.length <= 3) {
        marcar(e, palabra => (palabra.length <= e.length + 1 && palabra.startsWith(e) ? PARECE : 0))
      } else {
        marcar(e, palabra => (palabra.startsWith(e) ? CONTIENE | PARECE : palabra.includes(e) ? CONTIENE : 0))
      }
    }
    this.juzgarParecidas(desde, hasta)
    if (this.base !== undefined) this.juzgarMegapixeles(this.base, desde, hasta)
    return this
  }

  /** The same word, one that only lacks an ending of up to two letters, or one with a single slip. */
  private juzgarParecidas(desde: number, hasta: number) {
    const { palabras, largos, mascaras } = this.vocabulario
    const { juicios, texto, base } = this
    const largo = texto.length
    const mascara = mascaraDe(texto)
    const admiteError = !this.marca && largo >= 4
    for (let i = desde; i < hasta; i++) {
      const diferencia = largos[i]! - largo
      if (diferencia > 2 || diferencia < -2) continue
      // A slip takes one character away and brings one at most.
      let distintos = mascaras[i]! ^ mascara
      distintos &= distintos - 1
      if ((distintos & (distintos - 1)) !== 0) continue
      const palabra = palabras[i]!
      const mismo = palabra === texto
      const terminacion =
        largo >= 3 && palabra.length >= 3 && (palabra.startsWith(texto) || texto.startsWith(palabra))
      if (mismo || terminacion) juicios[i]! |= PARECE_CODIGO
      else if (!admiteError || palabra.length < 4 || distanciaEdicion(texto, palabra) > 1) continue
      if (base === undefined || baseMegapixeles(palabra) === undefined) juicios[i]! |= PARECE
    }
  }

  private juzgarMegapixeles(base: string, desde: number, hasta: number) {
    const { palabras } = this.vocabulario
    const variantes = variantesMegapixeles(this.texto)
    const unidas = UNIDADES_MEGAPIXEL.map(unidad => base + unidad)
    for (let i = desde; i < hasta; i++) {
      const palabra = palabras[i]!
      if (!palabra.includes('m')) continue
      if (variantes.some(v => palabra.includes(v))) this.juicios[i]! |= CONTIENE
      if (esUnidadMegapixel(palabra) || unidas.some(u => palabra.startsWith(u))) this.juicios[i]! |= UNIDAD
    }
  }
}
