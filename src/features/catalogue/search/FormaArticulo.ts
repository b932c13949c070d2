import type { Articulo } from '#business/article/Articulo'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { normalizarTexto, tokenizarBusqueda } from './textosBusqueda'
import type { Vocabulario } from './Vocabulario'

/** Where a word of a product stands. "Pieza": a run of letters and digits; "token": the same with sizes rewritten. */
export const PIEZA_NOMBRE = 1
export const TOKEN_NOMBRE = 2
export const PIEZA_CODIGO = 4
export const TOKEN_CODIGO = 8
export const PIEZA_EXTRA = 16
export const TOKEN_EXTRA = 32
/** Of name and codes read as one text: a size may begin in one and end in the next. */
export const TOKEN_BASE = 64
/** Of the whole text. */
export const TOKEN_TODO = 128

/** Without any of these in it, a text's tokens are its runs of letters and digits. */
const MEDIDA = /[/"]|\d[^a-z0-9]*(?:pulg|in|mm|awg|mp|mega)|(?:cal|ced|sch)/

/** Of a text that is already normalised. */
export const soloAlfanumericos = (texto: string) => texto.replace(/[^a-z0-9]+/g, '')

const piezas = (texto: string) => texto.split(/[^a-z0-9]+/).filter(Boolean)

/** What a search compares of one product, made once for each record. */
export class FormaArticulo {
  readonly nombre: string
  readonly sku: string
  readonly skuProveedor: string
  readonly claveProveedor: string
  readonly claveSat: string
  readonly codigoBarras: string
  readonly ubicacion: string
  readonly descripcion: string
  readonly extra: string
  /** Name, codes, location and, on request, description. */
  readonly completo: string
  /** Each word once: its number in the vocabulary, shifted by 8, and where it stands. */
  readonly palabras: Int32Array
  /** Words of name, codes and location in their order, repeated ones too. */
  readonly campos: Int32Array
  private compacto?: string

  constructor(
    readonly articulo: Articulo,
    vocabulario: Vocabulario,
    incluirDescripcion: boolean,
  ) {
    this.nombre = normalizarTexto(articulo.nombre)
    this.sku = normalizarTexto(articulo.sku)
    this.skuProveedor = normalizarTexto(articulo.skuProveedor)
    this.claveProveedor = normalizarTexto(articulo.claveProveedor)
    this.claveSat = normalizarTexto(articulo.claveProdServ)
    this.codigoBarras = normalizarTexto(articulo.codigoBarras)
    this.ubicacion = normalizarTexto(articulo.ubicacion)
    this.descripcion = incluirDescripcion ? normalizarTexto(textoPlanoDescripcion(articulo.descripcion)) : ''
    this.extra = [this.ubicacion, this.descripcion].filter(Boolean).join(' ')
    const { codigos } = this
    const base = `${this.nombre} ${this.sku} ${this.skuProveedor} ${this.claveProveedor}`
    this.completo = this.extra ? `${base} ${this.extra}` : base

    const numeros: number[] = []
    const lugares: number[] = []
    const anotar = (palabras: readonly string[], lugar: number) =>
      palabras.map(palabra => {
        const numero = vocabulario.numero(palabra)
        const conocido = numeros.indexOf(numero)
        if (conocido >= 0) lugares[conocido]! |= lugar
        else {
          numeros.push(numero)
          lugares.push(lugar)
        }
        return numero
      })

    let campos: number[]
    if (MEDIDA.test(this.completo)) {
      anotar(piezas(this.nombre), PIEZA_NOMBRE)
      anotar(tokenizarBusqueda(this.nombre), TOKEN_NOMBRE)
      for (const codigo of codigos.filter(Boolean)) {
        anotar(piezas(codigo), PIEZA_CODIGO)
        anotar(tokenizarBusqueda(codigo), TOKEN_CODIGO)
      }
      campos = anotar(tokenizarBusqueda(base), this.extra ? TOKEN_BASE : TOKEN_BASE | TOKEN_TODO)
      if (this.extra) {
        anotar(piezas(this.extra), PIEZA_EXTRA)
        anotar(tokenizarBusqueda(this.extra), TOKEN_EXTRA)
        anotar(tokenizarBusqueda(this.completo), TOKEN_TODO)
      }
      if (this.ubicacion) {
        campos = tokenizarBusqueda(`${base} ${this.ubicacion}`).map(token => vocabulario.numero(token))
      }
    } else {
      campos = [
        ...anotar(piezas(this.nombre), PIEZA_NOMBRE | TOKEN_NOMBRE | TOKEN_BASE | TOKEN_TODO),
        ...codigos.flatMap(c =>
          c ? anotar(piezas(c), PIEZA_CODIGO | TOKEN_CODIGO | TOKEN_BASE | TOKEN_TODO) : [],
        ),
        ...anotar(piezas(this.ubicacion), PIEZA_EXTRA | TOKEN_EXTRA | TOKEN_TODO),
      ]
      anotar(piezas(this.descripcion), PIEZA_EXTRA | TOKEN_EXTRA | TOKEN_TODO)
    }
    this.campos = Int32Array.from(campos)
    this.palabras = Int32Array.from(numeros, (numero, i) => (numero << 8) | lugares[i]!)
  }

  get codigos(): readonly string[] {
    return [this.sku, this.skuProveedor, this.claveProveedor]
  }

  get nombreCompacto(): string {
    this.compacto ??= soloAlfanumericos(this.nombre)
    return this.compacto
  }
}
