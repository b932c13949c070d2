import type { Articulo } from '#business/article/Articulo'
import type { AliasArticuloProveedor } from '#business/supplier/recepcion'
import type { CandidatoArticulo, LineaLeida } from './DocumentoCompra'
import { candidatoDe, type LineaPrecarga } from './LineaPrecarga'

/** What is known here of products and of the names that this supplier has for them. */
export interface Conocidos {
  porNumero: (idArticulo: number) => Articulo | undefined
  /** By barcode, supplier's code or SKU. */
  porCodigo: (codigo: string) => readonly Articulo[]
  /** By the number that its maker gives an auto part. */
  porParte: (codigo: string) => readonly Articulo[]
  porNombre: (nombre: string) => Articulo | undefined
  alias: readonly AliasArticuloProveedor[]
}

const CANDIDATOS = 3
export const igualar = (texto: string) => texto.trim().replace(/\s+/g, ' ').toUpperCase()
/** Keys that the tax authority has for packages: how many pieces are in one, only a person knows. */
const esEmpaque = ({ claveUnidad = '', unidad }: LineaLeida) =>
  /^X(?!UN)/.test(claveUnidad) || /^(caja|bulto|paquete|paq|display|charola|fardo)/i.test(unidad)

/** "C/12", "CAJA CON 50", "24 PZAS", "48/140" and "10/1": pieces, and how large each is; but "3/4" is a size. */
const PIEZAS = new RegExp(
  [
    /\bC(?:\/ ?|ON )(\d{1,3})(?![\d.]| ?(?:ML|LT?|GR?|KG|CM|MM|M)\b)/,
    /\b(\d{1,3}) ?(?:PZA?S?|PIEZAS)\b/,
    /(?<![\d/])(\d{2,3})\/\d+/,
    /(?<![\d/])([4-9])\/(?!(?:2|4|8|16|32|64)\b)\d+/,
  ]
    .map(({ source }) => source)
    .join('|'),
  'i',
)

/** As packages mostly are. */
const USUALES = [6, 8, 10, 12, 15, 16, 18, 20, 24, 25, 30, 32, 36, 40, 48, 50, 60, 72, 96, 100, 144]

/**
 * How many pieces the paper counts as one: as its name says or, where it costs so many times what a piece did, by that. A packet
 * of a hundred that was always sold as one costs what it did. A proposal, to be looked at.
 */
export function piezasPropuestas(linea: LineaLeida, articulo?: Articulo): number {
  if (linea.factorConversion !== 1 || linea.factorDicho) return linea.factorConversion
  const empaque = esEmpaque(linea)
  const dichas = Number(PIEZAS.exec(linea.descripcion)?.slice(1).find(Boolean)) || 1
  const veces = articulo?.precioCompra ? linea.costoUnitario / articulo.precioCompra : 0
  if (dichas === 1) return (empaque && USUALES.find(cuantas => Math.abs(veces / cuantas - 1) < 0.04)) || 1
  // Nearer to what one cost, or to what so many did?
  const esUna = veces ? veces ** 2 < dichas : !empaque
  return esUna ? 1 : dichas
}

/** Nobody pays three times as much from one day to the next: the pieces are wrong, or the product. */
export function cuestaOtraCosa(
  { costoUnitario, factorConversion }: Pick<LineaLeida, 'costoUnitario' | 'factorConversion'>,
  { precioCompra }: Articulo,
): boolean {
  const veces = precioCompra ? costoUnitario / factorConversion / precioCompra : 1
  return veces > 3 || veces < 1 / 3
}

/** Our own SKU on his paper may be chance. */
function esSoloNuestro(codigo: string, { sku, skuProveedor, claveProveedor, codigoBarras }: Articulo) {
  const es = (clave: string) =>
    clave !== '' && igualar(clave).replace(/\W/g, '') === codigo.replace(/\W/g, '')
  return es(sku) && ![skuProveedor, claveProveedor, codigoBarras].some(es)
}

/** What this supplier has called one of our products before. */
export function aliasDe(
  linea: Pick<LineaLeida, 'codigo' | 'descripcion'>,
  alias: readonly AliasArticuloProveedor[],
): AliasArticuloProveedor | undefined {
  const [codigo, descripcion] = [igualar(linea.codigo), igualar(linea.descripcion)]
  return (
    alias.find(uno => codigo && igualar(uno.codigo) === codigo) ??
    alias.find(uno => !codigo && descripcion && igualar(uno.descripcion) === descripcion)
  )
}

/** Finds the product that a line stands for: as learnt from earlier receipts, by its code, or by its name. */
export function reconocerLinea(linea: LineaLeida, conocidos: Conocidos): LineaLeida {
  const sugerido = linea.articuloSugerido && conocidos.porNumero(linea.articuloSugerido.idArticulo)
  // What the cloud takes it for may have been deleted here, or joined to another.
  if (sugerido)
    return linea.confianza === 'alta' && cuestaOtraCosa(linea, sugerido)
      ? { ...linea, confianza: 'media' }
      : linea
  const codigo = igualar(linea.codigo)
  const descripcion = igualar(linea.descripcion)
  const alias = aliasDe(linea, conocidos.alias)
  const aprendido = alias && conocidos.porNumero(alias.idArticulo)
  if (aprendido) {
    const suya = {
      ...linea,
      articuloSugerido: candidatoDe(aprendido),
      factorConversion: alias.factorConversion,
      unidadProveedor: alias.unidadProveedor ?? linea.unidadProveedor,
    }
    return { ...suya, confianza: cuestaOtraCosa(suya, aprendido) ? 'media' : 'alta' }
  }
  const deClave = codigo ? conocidos.porCodigo(codigo) : []
  const [porCodigo, ...otros] = codigo && !deClave.length ? conocidos.porParte(codigo) : deClave
  if (porCodigo) {
    const suya = { ...linea, factorConversion: piezasPropuestas(linea, porCodigo) }
    const dudosa =
      otros.length > 0 ||
      // Another maker may have that number, too.
      deClave.length === 0 ||
      esEmpaque(linea) ||
      suya.factorConversion !== linea.factorConversion ||
      esSoloNuestro(codigo, porCodigo) ||
      cuestaOtraCosa(suya, porCodigo)
    return {
      ...suya,
      articuloSugerido: candidatoDe(porCodigo),
      candidatos: otros.slice(0, CANDIDATOS).map(candidatoDe),
      confianza: dudosa ? 'media' : 'alta',
    }
  }
  const mismoNombre = descripcion ? conocidos.porNombre(descripcion) : undefined
  return {
    ...linea,
    factorConversion: piezasPropuestas(linea, mismoNombre),
    articuloSugerido: mismoNombre && candidatoDe(mismoNombre),
    confianza: mismoNombre ? 'media' : 'sin_match',
  }
}

/**
 * What a line may stand for that nobody recognised. Searching takes a moment in a large catalogue, and an invoice may have
 * hundreds of lines: ask only for those that somebody looks at.
 */
export function candidatosDe(
  { candidatos, articulo, descripcion }: Pick<LineaPrecarga, 'candidatos' | 'articulo' | 'descripcion'>,
  buscar: (texto: string) => readonly Articulo[],
): readonly CandidatoArticulo[] {
  if (candidatos.length || articulo || !descripcion) return candidatos
  return buscar(descripcion).slice(0, CANDIDATOS).map(candidatoDe)
}
