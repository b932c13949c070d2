import type { Articulo } from '#business/article/Articulo'
import {
  type FormaArticulo,
  PIEZA_CODIGO,
  PIEZA_EXTRA,
  PIEZA_NOMBRE,
  soloAlfanumericos,
  TOKEN_CODIGO,
  TOKEN_EXTRA,
  TOKEN_NOMBRE,
  TOKEN_TODO,
} from './FormaArticulo'
import {
  CONTIENE,
  LITERAL,
  mascaraDe,
  PARECE,
  PARECE_CODIGO,
  type TerminoBuscado,
  UNIDAD,
} from './Vocabulario'

/** The product has the term. */
export const PRESENTE = 1
/** … as it was typed. */
export const TAL_CUAL = 2
/** It has a loose unit word, which only its whole text can judge. */
export const POR_VER = 4

/** For each judgement of a word, the places in which it counts. */
export const lugares = (contiene: number, parece: number, pareceCodigo: number) =>
  Int32Array.from(
    { length: 32 },
    (_, juicio) =>
      (juicio & CONTIENE ? contiene : 0) |
      (juicio & PARECE ? parece : 0) |
      (juicio & PARECE_CODIGO ? pareceCodigo : 0),
  )
const PIEZAS = PIEZA_NOMBRE | PIEZA_CODIGO | PIEZA_EXTRA
const TEXTOS = TOKEN_NOMBRE | TOKEN_EXTRA | TOKEN_TODO
const PRESENCIA = lugares(PIEZAS, TEXTOS, TOKEN_CODIGO)
const PRESENCIA_MARCA = lugares(PIEZAS, TEXTOS | TOKEN_CODIGO, TOKEN_CODIGO)

const sonIguales = (a: FormaArticulo, b: FormaArticulo) =>
  a.completo === b.completo &&
  a.nombre === b.nombre &&
  a.sku === b.sku &&
  a.codigoBarras === b.codigoBarras &&
  a.claveSat === b.claveSat &&
  a.articulo.plu === b.articulo.plu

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
  private desde: Int32Array
  private productos: Int32Array
  private presencias = new WeakMap<TerminoBuscado, Uint8Array>()
  private codigos: Map<string, number[]> | undefined
  private nombres: Int32Array | undefined

  constructor(
    private formas: readonly FormaArticulo[],
    cuantasPalabras: number,
  ) {
    this.desde = new Int32Array(cuantasPalabras + 1)
    for (const { palabras } of formas) {
      for (let j = 0; j < palabras.length; j++) this.desde[(palabras[j]! >>> 8) + 1]!++
    }
    for (let i = 0; i < cuantasPalabras; i++) this.desde[i + 1]! += this.desde[i]!
    const siguiente = this.desde.slice()
    this.productos = new Int32Array(this.desde[cuantasPalabras]!)
    for (let i = 0; i < formas.length; i++) {
      const { palabras } = formas[i]!
      for (let j = 0; j < palabras.length; j++) {
        this.productos[siguiente[palabras[j]! >>> 8]!++] = (i << 8) | (palabras[j]! & 255)
      }
    }
  }

  sirvePara(formas: readonly FormaArticulo[]): boolean {
    if (formas.length !== this.formas.length) return false
    return formas.every((forma, i) => forma === this.formas[i] || sonIguales(forma, this.formas[i]!))
  }

  /** For each product, whether it has the term. Remembered: the next letter changes only the last term. */
  de(termino: TerminoBuscado): Uint8Array {
    const conocida = this.presencias.get(termino)
    if (conocida) return conocida
    const presencia = new Uint8Array(this.formas.length)
    const cuentan = termino.marca ? PRESENCIA_MARCA : PRESENCIA
    const { juicios } = termino
    const { desde, productos } = this
    for (let palabra = 0; palabra < desde.length - 1; palabra++) {
      const juicio = juicios[palabra]!
      if (juicio === 0) continue
      const donde = cuentan[juicio]!
      const literal = juicio & LITERAL ? PIEZAS : 0
      for (let j = desde[palabra]!; j < desde[palabra + 1]!; j++) {
        const producto = productos[j]!
        if ((producto & donde) !== 0) {
          presencia[producto >>> 8]! |= (producto & literal) !== 0 ? PRESENTE | TAL_CUAL : PRESENTE
        } else if (juicio & UNIDAD) presencia[producto >>> 8]! |= POR_VER
      }
    }
    this.presencias.set(termino, presencia)
    return presencia
  }

  /** The products with this barcode, this code (letters and digits alone), this PLU or this SAT key. */
  conCodigo(tipo: 'barras' | 'codigo' | 'plu' | 'sat', codigo: string): readonly number[] {
    this.codigos ??= this.reunirCodigos()
    return this.codigos.get(`${tipo} ${codigo}`) ?? []
  }

  /** The products whose name, letters and digits alone, has this text in it. */
  conNombreCompacto(compacto: string): number[] {
    this.nombres ??= Int32Array.from(this.formas, forma => mascaraDe(forma.nombreCompacto))
    const mascara = mascaraDe(compacto)
    const hallados: number[] = []
    for (let i = 0; i < this.nombres.length; i++) {
      if ((mascara & ~this.nombres[i]!) === 0 && this.formas[i]!.nombreCompacto.includes(compacto))
        hallados.push(i)
    }
    return hallados
  }

  /** The products with a code that begins like this one, the shortest code first. */
  conInicioDeCodigo(compacto: string): number[] {
    if (compacto.length < 3) return []
    return this.codigosQue(codigo => codigo.startsWith(compacto))
  }

  /** Those that have it inside a code, and then those whose code begins so but for one slip. */
  conCodigoParecido(compacto: string): number[] {
    if (compacto.length < 3) return []
    const dentro = this.codigosQue(codigo => codigo.includes(compacto))
    return dentro.length > 0 || compacto.length < 4
      ? dentro
      : this.codigosQue(codigo => empiezaCasiCon(codigo, compacto))
  }

  private codigosQue(sirve: (codigo: string) => boolean): number[] {
    this.codigos ??= this.reunirCodigos()
    const hallados: [codigo: string, productos: readonly number[]][] = []
    for (const [clave, productos] of this.codigos) {
      const codigo = clave.slice(clave.indexOf(' ') + 1)
      if (!clave.startsWith('sat') && !clave.startsWith('plu') && sirve(codigo))
        hallados.push([codigo, productos])
    }
    hallados.sort(([a], [b]) => a.length - b.length || (a < b ? -1 : 1))
    return [...new Set(hallados.flatMap(([, productos]) => productos))]
  }

  private reunirCodigos(): Map<string, number[]> {
    const codigos = new Map<string, number[]>()
    const anotar = (tipo: string, codigo: string, i: number) => {
      if (!codigo) return
      const clave = `${tipo} ${codigo}`
      const conocidos = codigos.get(clave)
      if (!conocidos) codigos.set(clave, [i])
      else if (conocidos.at(-1) !== i) conocidos.push(i)
    }
    this.formas.forEach((forma, i) => {
      anotar('barras', forma.codigoBarras, i)
      anotar('sat', forma.claveSat, i)
      anotar('plu', String(forma.articulo.plu ?? ''), i)
      for (const codigo of forma.codigos) anotar('codigo', soloAlfanumericos(codigo), i)
    })
    return codigos
  }
}

/** A list of products in the form that a search runs over. */
export class TablaBusqueda {
  readonly apariciones: Apariciones

  constructor(
    readonly articulos: readonly Articulo[],
    readonly formas: readonly FormaArticulo[],
    cuantasPalabras: number,
    /** The same list before something in it changed. */
    anterior?: TablaBusqueda,
  ) {
    this.apariciones = anterior?.apariciones.sirvePara(formas)
      ? anterior.apariciones
      : new Apariciones(formas, cuantasPalabras)
  }
}
