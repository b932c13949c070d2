import type { Articulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import type { CodigoEquivalente } from '#features/autoparts/registrosRefacciones'
import type { FormaArticulo } from './FormaArticulo'
import { TextosJuntos } from './TextosJuntos'
import type { TerminoBuscado } from './Vocabulario'

/** For a word of the name, by `NIVEL`. */
const PUNTOS_DE_NIVEL = [0, 6, 10, 14, 36, 40, 57, 60] as const
/** A word that is the one asked for but for its form. */
export const IGUAL = 57
/** What stands first in a name tells what it is. */
export const PRIMERA = 16

/** A piece of a code, or of words that are written apart. */
const PIEZA = 4

/** By `NIVEL` and `LUGAR`. */
const PUNTOS = Uint8Array.from(
  PUNTOS_DE_NIVEL.flatMap(puntos => [puntos >> 1, puntos, puntos && puntos + PRIMERA, 0]),
)

/** What a word is worth that fits so well and stands there. */
export const puntosDeNivel = (nivel: number, lugar: number): number => PUNTOS[(nivel << 2) | lugar]!

/** Does a text begin like another one, with one character wrong, missing or too many? */
function empiezaCasiCon(texto: string, inicio: string): boolean {
  let i = 0
  while (i < inicio.length && texto[i] === inicio[i]) i++
  const resto = inicio.slice(i + 1)
  return (
    texto.startsWith(resto, i + 1) || texto.startsWith(resto, i) || texto.startsWith(inicio.slice(i), i + 1)
  )
}

/** Where each word and each code of a list stands. Good as long as no product has another text than before. */
class Apariciones {
  /** How many words each name has. */
  readonly largos: Uint8Array
  private readonly desde: Int32Array
  private readonly productos: Int32Array
  private readonly puntos = new WeakMap<TerminoBuscado, Uint8Array>()
  private codigos: { textos: TextosJuntos; duenos: readonly number[] } | undefined
  private nombres: TextosJuntos | undefined

  constructor(
    private readonly formas: readonly FormaArticulo[],
    cuantasPalabras: number,
  ) {
    this.largos = Uint8Array.from(formas, ({ largo }) => largo)
    this.desde = new Int32Array(cuantasPalabras + 1)
    for (const { palabras } of formas) {
      for (let j = 0; j < palabras.length; j++) this.desde[(palabras[j]! >>> 2) + 1]!++
    }
    for (let i = 0; i < cuantasPalabras; i++) this.desde[i + 1]! += this.desde[i]!
    const siguiente = this.desde.slice()
    this.productos = new Int32Array(this.desde[cuantasPalabras]!)
    for (let i = 0; i < formas.length; i++) {
      const { palabras } = formas[i]!
      for (let j = 0; j < palabras.length; j++)
        this.productos[siguiente[palabras[j]! >>> 2]!++] = (i << 2) | (palabras[j]! & 3)
    }
  }

  sirvePara(formas: readonly FormaArticulo[]): boolean {
    if (formas.length !== this.formas.length) return false
    return formas.every((forma, i) => forma === this.formas[i] || forma.texto === this.formas[i]!.texto)
  }

  /** How well each product has the term; 0: not at all. Remembered: the next letter changes only the last term. */
  puntosDe(termino: TerminoBuscado): Uint8Array {
    const conocidos = this.puntos.get(termino)
    if (conocidos) return conocidos
    const puntos = new Uint8Array(this.formas.length)
    const { desde, productos } = this
    for (const [palabra, nivel] of termino.niveles) {
      // Another list may have brought words that this one hasn't got.
      for (let j = desde[palabra] ?? 0; j < (desde[palabra + 1] ?? 0); j++) {
        const lugar = productos[j]!
        const valen = PUNTOS[(nivel << 2) | (lugar & 3)]!
        if (valen > puntos[lugar >>> 2]!) puntos[lugar >>> 2] = valen
      }
    }
    if (termino.perdona && !puntos.some(Boolean)) this.sumarPiezas(termino.clave, puntos)
    this.puntos.set(termino, puntos)
    return puntos
  }

  /** Nothing has the word: it may be a piece of a code, or written apart in a name. */
  private sumarPiezas(clave: string, puntos: Uint8Array) {
    if (clave.length < 3 || /[^a-z0-9]/.test(clave)) return
    this.nombres ??= new TextosJuntos(this.formas.map(({ nombreJunto }) => nombreJunto))
    for (const i of this.nombres.con(clave)) puntos[i] = PIEZA
    const { textos, duenos } = this.deCodigos
    for (const i of textos.con(/\d/.test(clave) ? clave : `\n${clave}`)) puntos[duenos[i]!] = PIEZA
  }

  /** The products with a code that begins like this one, the shortest code first. */
  conInicioDeCodigo(compacto: string): readonly number[] {
    return compacto.length < 3 ? [] : this.conCodigos(this.deCodigos.textos.con(`\n${compacto}`))
  }

  /** Those that have it inside a code. */
  conCodigoDentro(compacto: string): readonly number[] {
    return compacto.length < 3 ? [] : this.conCodigos(this.deCodigos.textos.con(compacto))
  }

  /** Those whose code begins so but for one slip. */
  conCodigoParecido(compacto: string): readonly number[] {
    if (compacto.length < 6) return []
    const { textos } = this.deCodigos
    // A single slip leaves one half as it is.
    const mitad = compacto.length >> 1
    const posibles = [...textos.con(`\n${compacto.slice(0, mitad)}`), ...textos.con(compacto.slice(mitad))]
    return this.conCodigos(posibles.filter(i => empiezaCasiCon(textos.textos[i]!, compacto)))
  }

  /** Whose codes these are. Nobody reads thousands of them: so many stay in the order of the list. */
  private conCodigos(cuales: number[]): readonly number[] {
    const { textos, duenos } = this.deCodigos
    const largoYTexto = (a: number, b: number) => {
      const [uno, otro] = [textos.textos[a]!, textos.textos[b]!]
      // Other makers' codes stand last.
      return uno.length - otro.length || (uno < otro ? -1 : uno > otro ? 1 : a - b)
    }
    if (cuales.length < 1000) cuales.sort(largoYTexto)
    return [...new Set(cuales.map(i => duenos[i]!))]
  }

  private get deCodigos() {
    if (!this.codigos) {
      const listas = [this.formas.map(forma => forma.codigos), this.formas.map(forma => forma.ajenos)]
      const duenos = listas.flatMap(lista => lista.flatMap((codigos, i) => codigos.map(() => i)))
      this.codigos = { textos: new TextosJuntos(listas.flat(2)), duenos }
    }
    return this.codigos
  }
}

/** All part sheets and codes that the forms of products were made with. */
export interface ListasPiezas {
  readonly fichas: readonly FichaRefaccion[]
  readonly equivalentes: readonly CodigoEquivalente[]
  /** … and the sizes and colours. */
  readonly variantes: readonly VarianteProducto[]
}

/** A list of products in the form that a search runs over. */
export class TablaBusqueda {
  readonly apariciones: Apariciones
  /** 1 for what there is on the shelf. */
  readonly hay: Uint8Array
  /** What the search under way adds up for each product. */
  readonly puntajes: Int32Array

  private lugares: ReadonlyMap<string, number> | undefined

  constructor(
    readonly articulos: readonly Articulo[],
    readonly formas: readonly FormaArticulo[],
    cuantasPalabras: number,
    /** The same list before something in it changed. */
    anterior?: TablaBusqueda,
    readonly piezas?: ListasPiezas,
  ) {
    this.apariciones = anterior?.apariciones.sirvePara(formas)
      ? anterior.apariciones
      : new Apariciones(formas, cuantasPalabras)
    this.puntajes = new Int32Array(articulos.length)
    this.hay = new Uint8Array(articulos.length)
    for (let i = 0; i < articulos.length; i++) this.hay[i] = articulos[i]!.stock > 0 ? 1 : 0
  }

  /** Where the product with this UUID stands. */
  lugarDe(uuid: string): number | undefined {
    this.lugares ??= new Map(this.articulos.map(({ idUuid }, i) => [idUuid, i]))
    return this.lugares.get(uuid)
  }
}
