import type { Articulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import type { VarianteProducto } from '#business/article/VarianteProducto'
import type { CodigoEquivalente } from '#features/autoparts/registrosRefacciones'
import type { FormaArticulo } from './FormaArticulo'
import { lugaresDeAntes, SUELTOS } from './lugaresDeAntes'
import { TextosJuntos } from './TextosJuntos'
import type { TerminoBuscado } from './Vocabulario'

/** For a word of the name, by `NIVEL`. */
const PUNTOS_DE_NIVEL = [0, 6, 10, 14, 36, 40, 57, 60] as const
/** A word that is the one asked for but for its form. */
export const IGUAL = 57
/** What stands first in a name tells what it is. */
export const PRIMERA = 16
/** Together less than the difference between a word and the beginning of one. */
const EN_EXISTENCIA = 12
/** More than a short name counts. */
const CON_PRECIO = 8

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

interface CodigoHallado {
  readonly texto: string
  /** Of the product, in the list. */
  readonly lugar: number
  /** Another maker's. */
  readonly ajeno: boolean
}

/** Where each word and each code of some products stands. Good as long as none of them has another text than before. */
class Tomo {
  private readonly desde: Int32Array
  private readonly productos: Int32Array
  private readonly puntos = new WeakMap<TerminoBuscado, Uint8Array>()
  private codigos: { textos: TextosJuntos; duenos: readonly number[]; propios: number } | undefined
  private nombres: TextosJuntos | undefined

  constructor(
    readonly formas: readonly FormaArticulo[],
    cuantasPalabras: number,
  ) {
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

  /** How well each product has the term in its words. Remembered: the next letter changes only the last term. */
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
    this.puntos.set(termino, puntos)
    return puntos
  }

  /** Which products have it as a piece of a code, or written apart in their names. */
  conPieza(clave: string): readonly number[] {
    this.nombres ??= new TextosJuntos(this.formas.map(({ nombreJunto }) => nombreJunto))
    const { textos, duenos } = this.deCodigos
    const deCodigo = textos.con(/\d/.test(clave) ? clave : `\n${clave}`)
    return [...this.nombres.con(clave), ...deCodigo.map(i => duenos[i]!)]
  }

  /** Their codes with that piece in them or, with a line break before it, that begin with it. */
  conCodigo(pieza: string): CodigoHallado[] {
    const { textos, duenos, propios } = this.deCodigos
    return textos.con(pieza).map(i => ({ texto: textos.textos[i]!, lugar: duenos[i]!, ajeno: i >= propios }))
  }

  private get deCodigos() {
    if (!this.codigos) {
      const listas = [this.formas.map(forma => forma.codigos), this.formas.map(forma => forma.ajenos)]
      const duenos = listas.flatMap(lista => lista.flatMap((codigos, i) => codigos.map(() => i)))
      const propios = listas[0]!.reduce((suma, codigos) => suma + codigos.length, 0)
      this.codigos = { textos: new TextosJuntos(listas.flat(2)), duenos, propios }
    }
    return this.codigos
  }
}

/** The same of a whole list. Who adds a product, or calls it otherwise, waits for that one and not for 50,000. */
class Apariciones {
  /** How many words each name has. */
  readonly largos: Uint8Array
  private readonly puntos = new WeakMap<TerminoBuscado, Uint8Array>()

  private constructor(
    private readonly formas: readonly FormaArticulo[],
    private readonly todos: Tomo,
    /** What has changed since those were read. */
    private readonly cambio?: Cambio & { readonly sueltos: Tomo },
  ) {
    this.largos = new Uint8Array(formas.length)
    for (let i = 0; i < formas.length; i++) this.largos[i] = formas[i]!.largo
  }

  /** `anterior`: of the same list before something in it changed. */
  static de(formas: readonly FormaArticulo[], cuantasPalabras: number, anterior?: Apariciones): Apariciones {
    if (anterior?.sirvePara(formas)) return anterior
    const cambio = anterior && compararFormas(anterior.todos.formas, formas)
    if (!cambio) return new Apariciones(formas, new Tomo(formas, cuantasPalabras))
    const sueltos = new Tomo(
      cambio.cambiados.map(i => formas[i]!),
      cuantasPalabras,
    )
    return new Apariciones(formas, anterior.todos, { ...cambio, sueltos })
  }

  private sirvePara(formas: readonly FormaArticulo[]): boolean {
    return formas.length === this.formas.length && formas.every((forma, i) => mismas(forma, this.formas[i]))
  }

  /** How well each product has the term; 0: not at all. */
  puntosDe(termino: TerminoBuscado): Uint8Array {
    const conocidos = this.puntos.get(termino)
    if (conocidos) return conocidos
    const { formas, todos, cambio } = this
    const puntos = new Uint8Array(formas.length)
    if (cambio) {
      const [deTodos, deSueltos] = [todos.puntosDe(termino), cambio.sueltos.puntosDe(termino)]
      const { lugares, cambiados } = cambio
      for (let i = 0; i < lugares.length; i++) if (lugares[i]! >= 0) puntos[lugares[i]!] = deTodos[i]!
      for (let i = 0; i < cambiados.length; i++) puntos[cambiados[i]!] = deSueltos[i]!
    } else puntos.set(todos.puntosDe(termino))
    if (termino.perdona && !puntos.some(Boolean)) this.sumarPiezas(termino.clave, puntos)
    this.puntos.set(termino, puntos)
    return puntos
  }

  /** Nothing has the word: it may be a piece of a code, or written apart in a name. */
  private sumarPiezas(clave: string, puntos: Uint8Array) {
    if (clave.length < 3 || /[^a-z0-9]/.test(clave)) return
    const { todos, cambio } = this
    for (const i of todos.conPieza(clave)) {
      const lugar = cambio ? cambio.lugares[i]! : i
      if (lugar >= 0) puntos[lugar] = PIEZA
    }
    for (const i of cambio?.sueltos.conPieza(clave) ?? []) puntos[cambio!.cambiados[i]!] = PIEZA
  }

  /** The products with a code that begins like this one, the shortest code first. */
  conInicioDeCodigo(compacto: string): readonly number[] {
    return compacto.length < 3 ? [] : enOrden(this.conCodigo(`\n${compacto}`))
  }

  /** Those that have it inside a code. */
  conCodigoDentro(compacto: string): readonly number[] {
    return compacto.length < 3 ? [] : enOrden(this.conCodigo(compacto))
  }

  /** Those whose code begins so but for one slip. */
  conCodigoParecido(compacto: string): readonly number[] {
    if (compacto.length < 6) return []
    // A single slip leaves one half as it is.
    const mitad = compacto.length >> 1
    const posibles = [
      ...this.conCodigo(`\n${compacto.slice(0, mitad)}`),
      ...this.conCodigo(compacto.slice(mitad)),
    ]
    return enOrden(posibles.filter(({ texto }) => empiezaCasiCon(texto, compacto)))
  }

  private conCodigo(pieza: string): CodigoHallado[] {
    const { todos, cambio } = this
    const hallados = todos.conCodigo(pieza)
    if (!cambio) return hallados
    const { lugares, cambiados, sueltos } = cambio
    const enLista = (en: ArrayLike<number>) => (hallado: CodigoHallado) => ({
      ...hallado,
      lugar: en[hallado.lugar]!,
    })
    return [
      ...hallados.map(enLista(lugares)).filter(({ lugar }) => lugar >= 0),
      ...sueltos.conCodigo(pieza).map(enLista(cambiados)),
    ]
  }
}

const mismas = (una: FormaArticulo, otra: FormaArticulo | undefined) =>
  una === otra || una.texto === otra?.texto

interface Cambio {
  /** Where those stand now that are as they were; -1: gone, or otherwise. */
  readonly lugares: Int32Array
  /** Where those stand that came since, or are otherwise. */
  readonly cambiados: readonly number[]
}

/** Nothing where they are many. */
function compararFormas(
  antes: readonly FormaArticulo[],
  ahora: readonly FormaArticulo[],
): Cambio | undefined {
  const deAntes = lugaresDeAntes(antes, ahora, ({ articulo }) => articulo.idArticulo)
  if (!deAntes) return undefined
  const lugares = new Int32Array(antes.length).fill(-1)
  const cambiados: number[] = []
  for (let i = 0; i < ahora.length; i++) {
    const lugar = deAntes[i]!
    if (lugar >= 0 && mismas(ahora[i]!, antes[lugar])) lugares[lugar] = i
    else if (cambiados.push(i) > SUELTOS) return undefined
  }
  return { lugares, cambiados }
}

/** Whose codes these are. Nobody reads thousands of them: so many stay in the order of the list. */
function enOrden(hallados: CodigoHallado[]): readonly number[] {
  if (hallados.length < 1000)
    hallados.sort(
      (uno, otro) =>
        uno.texto.length - otro.texto.length ||
        (uno.texto < otro.texto ? -1 : uno.texto > otro.texto ? 1 : 0) ||
        Number(uno.ajeno) - Number(otro.ajeno) ||
        uno.lugar - otro.lugar,
    )
  return [...new Set(hallados.map(({ lugar }) => lugar))]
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
  /** What it counts that a product can be sold now; nothing for one that still waits for its price, where others have theirs. */
  readonly ventajas: Uint8Array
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
    this.apariciones = Apariciones.de(formas, cuantasPalabras, anterior?.apariciones)
    this.puntajes = new Int32Array(articulos.length)
    this.ventajas = new Uint8Array(articulos.length)
    const porTalla = new Set<string>()
    for (const { idProducto, precio = 0 } of piezas?.variantes ?? []) if (precio > 0) porTalla.add(idProducto)
    const sinPrecios = porTalla.size === 0 && !articulos.some(({ precioVenta }) => precioVenta > 0)
    for (let i = 0; i < articulos.length; i++) {
      const { idUuid, stock, esServicio, precioVenta } = articulos[i]!
      if (precioVenta > 0 || sinPrecios || porTalla.has(idUuid))
        this.ventajas[i] = CON_PRECIO + (stock > 0 || esServicio ? EN_EXISTENCIA : 0)
    }
  }

  /** Where the product with this UUID stands. */
  lugarDe(uuid: string): number | undefined {
    this.lugares ??= new Map(this.articulos.map(({ idUuid }, i) => [idUuid, i]))
    return this.lugares.get(uuid)
  }
}
