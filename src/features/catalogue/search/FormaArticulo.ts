import type { Articulo } from '#business/article/Articulo'
import type { FichaRefaccion } from '#business/article/FichaRefaccion'
import { textoPlanoDescripcion } from '#business/article/textoDescripcion'
import { compactarCodigo } from '#business/article/textosBusqueda'
import type { CodigoEquivalente } from '#features/autoparts/registrosRefacciones'
import { textoBuscado } from '#features/autoparts/textos'
import { palabrasAbreviadas } from './abreviaturas'
import { leerPalabras, type Palabra, terminosDeConsulta } from './leerPalabras'
import type { PalabrasDeTexto, PalabrasSabidas } from './PalabrasSabidas'
import type { Vocabulario } from './Vocabulario'

/** What is known of a part beyond the catalogue. */
export interface PiezaBuscada {
  readonly ficha?: FichaRefaccion
  readonly equivalentes: readonly CodigoEquivalente[]
}

/** Where a word of a product stands. */
export const LUGAR = { OTRO: 0, NOMBRE: 1, PRIMERA: 2 } as const

const NINGUNO: readonly string[] = []
const compactos = (claves: readonly string[]) => [...new Set(claves.map(compactarCodigo))].filter(Boolean)

/** What a search compares of one product, made once for each record. */
export class FormaArticulo implements PalabrasDeTexto {
  /** Barcode, SKU, the supplier's keys and the part number: letters and digits alone. */
  readonly codigos: readonly string[]
  /** Under which other makers sell the same part. */
  readonly ajenos: readonly string[]
  /** Each word once: its number in the vocabulary, shifted by 2, and where it stands best. */
  readonly palabras: Int32Array
  /** Words of the name. */
  readonly largo: number
  /** Everything that the above was made of. */
  readonly texto: string
  private junto?: string

  constructor(
    readonly articulo: Articulo,
    vocabulario: Vocabulario,
    incluirDescripcion: boolean,
    readonly pieza?: PiezaBuscada,
    /** Its sizes and colours, in words, and the side of a car that it is for. */
    readonly tallas = '',
    sabidas?: PalabrasSabidas,
  ) {
    const { nombre, codigoBarras, sku, skuProveedor, claveProveedor, claveProdServ, plu, ubicacion } =
      articulo
    const descripcion = incluirDescripcion ? textoPlanoDescripcion(articulo.descripcion) : ''
    const { ficha, equivalentes = [] } = pieza ?? {}
    const claves = [codigoBarras, sku, skuProveedor, claveProveedor, ficha?.numero_parte ?? '']
    const ajenas = [ficha?.oem_principal ?? '', ...equivalentes.map(({ codigo }) => codigo)]
    // Shops keep brands there.
    const etiquetas = articulo.etiquetas.map(({ nombreEtiqueta }) => nombreEtiqueta).join(' ')
    const detalle = [ficha ? textoBuscado(ficha) : '', etiquetas, tallas].filter(Boolean).join(' ')
    this.texto = [nombre, ...claves, ...ajenas, claveProdServ, plu, ubicacion, descripcion, detalle].join(
      '\n',
    )
    this.codigos = compactos(claves)
    this.ajenos = ajenas.length ? compactos(ajenas) : NINGUNO

    const { largo, palabras } =
      sabidas?.de(this.texto, vocabulario) ??
      leerTexto(articulo, `${ubicacion} ${descripcion} ${detalle} ${palabrasAbreviadas(nombre)}`, vocabulario)
    this.largo = largo
    this.palabras = palabras
  }

  /** The name without blanks, for words that are written apart there. */
  get nombreJunto(): string {
    this.junto ??= compactarCodigo(this.articulo.nombre)
    return this.junto
  }
}

function leerTexto(
  { nombre, claveProdServ, plu }: Articulo,
  ademas: string,
  vocabulario: Vocabulario,
): PalabrasDeTexto {
  const numeros: number[] = []
  const lugares: number[] = []
  const anotar = (palabra: string, lugar: number) => {
    const numero = vocabulario.numero(palabra)
    const conocido = numeros.indexOf(numero)
    if (conocido < 0) {
      numeros.push(numero)
      lugares.push(lugar)
    } else if (lugares[conocido]! < lugar) lugares[conocido] = lugar
  }
  const escribir = (palabras: readonly Palabra[], lugar: number) => {
    for (const { clave, partes } of palabras) {
      anotar(clave, lugar)
      for (const parte of partes) if (parte) anotar(parte, lugar)
    }
  }
  const delNombre = terminosDeConsulta(nombre)
  escribir(delNombre, LUGAR.NOMBRE)
  if (delNombre[0]) anotar(delNombre[0].clave, LUGAR.PRIMERA)
  escribir(leerPalabras(ademas), LUGAR.OTRO)
  for (const clave of [claveProdServ.trim(), plu]) if (clave) anotar(`*${clave}`, LUGAR.OTRO)
  const palabras = new Int32Array(numeros.length)
  for (let i = 0; i < numeros.length; i++) palabras[i] = (numeros[i]! << 2) | lugares[i]!
  return { palabras, largo: delNombre.length }
}
