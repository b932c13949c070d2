import type { Articulo } from '#business/article/Articulo'
import type { AliasArticuloProveedor } from '#business/supplier/recepcion'
import type { CandidatoArticulo, LineaLeida } from './DocumentoCompra'
import { candidatoDe, type LineaPrecarga } from './LineaPrecarga'

/** What is known here of products and of the names that this supplier has for them. */
export interface Conocidos {
  porNumero: (idArticulo: number) => Articulo | undefined
  /** By barcode, supplier's code or SKU. */
  porCodigo: (codigo: string) => readonly Articulo[]
  porNombre: (nombre: string) => Articulo | undefined
  alias: readonly AliasArticuloProveedor[]
}

const CANDIDATOS = 3
export const igualar = (texto: string) => texto.trim().replace(/\s+/g, ' ').toUpperCase()
/** Keys that the tax authority has for packages: how many pieces are in one, only a person knows. */
const esEmpaque = ({ claveUnidad = '', unidad }: LineaLeida) =>
  /^X/.test(claveUnidad) || /^(caja|bulto|paquete|paq|display|charola|fardo)/i.test(unidad)

/** "GALLETAS C/12" or "24 PZAS" in the name of a package: as a proposal, to be looked at. */
function piezasEnNombre(linea: LineaLeida): number {
  if (linea.factorConversion !== 1 || !esEmpaque(linea)) return linea.factorConversion
  const [, con, piezas] =
    /\bC\/ ?(\d{1,3})(?![\d.]| ?(?:ML|LT?|GR?|KG|CM|MM|M)\b)|\b(\d{1,3}) ?(?:PZA?S?|PIEZAS)\b/i.exec(
      linea.descripcion,
    ) ?? []
  return Number(con ?? piezas) || 1
}

/** Our own SKU on his paper may be chance. */
function esSoloNuestro(codigo: string, { sku, skuProveedor, claveProveedor, codigoBarras }: Articulo) {
  const es = (clave: string) =>
    clave !== '' && igualar(clave).replace(/\W/g, '') === codigo.replace(/\W/g, '')
  return es(sku) && ![skuProveedor, claveProveedor, codigoBarras].some(es)
}

/** Finds the product that a line stands for: as learnt from earlier receipts, by its code, or by its name. */
export function reconocerLinea(leida: LineaLeida, conocidos: Conocidos): LineaLeida {
  if (leida.articuloSugerido) return leida
  const linea = { ...leida, factorConversion: piezasEnNombre(leida) }
  const codigo = igualar(linea.codigo)
  const descripcion = igualar(linea.descripcion)
  const alias =
    conocidos.alias.find(uno => codigo && igualar(uno.codigo) === codigo) ??
    conocidos.alias.find(uno => !codigo && descripcion && igualar(uno.descripcion) === descripcion)
  const aprendido = alias && conocidos.porNumero(alias.idArticulo)
  if (aprendido)
    return {
      ...linea,
      articuloSugerido: candidatoDe(aprendido),
      confianza: 'alta',
      factorConversion: alias.factorConversion,
      unidadProveedor: alias.unidadProveedor ?? linea.unidadProveedor,
    }
  const [porCodigo, ...otros] = codigo ? conocidos.porCodigo(codigo) : []
  if (porCodigo)
    return {
      ...linea,
      articuloSugerido: candidatoDe(porCodigo),
      candidatos: otros.slice(0, CANDIDATOS).map(candidatoDe),
      confianza: otros.length || esEmpaque(linea) || esSoloNuestro(codigo, porCodigo) ? 'media' : 'alta',
    }
  const mismoNombre = descripcion ? conocidos.porNombre(descripcion) : undefined
  return {
    ...linea,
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
