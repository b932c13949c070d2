import type { Articulo } from '#business/article/Articulo'
import type { AliasArticuloProveedor } from '#business/supplier/recepcion'
import type { LineaLeida } from './DocumentoCompra'
import { candidatoDe } from './LineaPrecarga'

/** What is known here of products and of the names that this supplier has for them. */
export interface Conocidos {
  porNumero: (idArticulo: number) => Articulo | undefined
  /** By barcode, supplier's code or SKU. */
  porCodigo: (codigo: string) => readonly Articulo[]
  buscar: (texto: string) => readonly Articulo[]
  alias: readonly AliasArticuloProveedor[]
}

const CANDIDATOS = 3
const igualar = (texto: string) => texto.trim().replace(/\s+/g, ' ').toUpperCase()
/** Keys that the tax authority has for packages: how many pieces are in one, only a person knows. */
const esEmpaque = ({ claveUnidad = '', unidad }: LineaLeida) =>
  /^X/.test(claveUnidad) || /^(caja|bulto|paquete|paq|display|charola|fardo)/i.test(unidad)

/** Our own SKU on his paper may be chance. */
function esSoloNuestro(codigo: string, { sku, skuProveedor, claveProveedor, codigoBarras }: Articulo) {
  const es = (clave: string) =>
    clave !== '' && igualar(clave).replace(/\W/g, '') === codigo.replace(/\W/g, '')
  return es(sku) && ![skuProveedor, claveProveedor, codigoBarras].some(es)
}

/** A long description seldom matches as a whole: its first words tell the product. */
function buscarPorPartes(descripcion: string, buscar: Conocidos['buscar']): readonly Articulo[] {
  const palabras = descripcion.split(/\s+/).filter(Boolean)
  for (const cuantas of [palabras.length, 3, 2, 1]) {
    const hallados = cuantas <= palabras.length ? buscar(palabras.slice(0, cuantas).join(' ')) : []
    if (hallados.length) return hallados
  }
  return []
}

/** Finds the product that a line stands for: as learnt from earlier receipts, by its code, or by its name. */
export function reconocerLinea(linea: LineaLeida, conocidos: Conocidos): LineaLeida {
  if (linea.articuloSugerido) return linea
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
  const parecidos = buscarPorPartes(linea.descripcion, conocidos.buscar)
  const mismoNombre = parecidos.find(({ nombre }) => igualar(nombre) === descripcion)
  return {
    ...linea,
    articuloSugerido: mismoNombre && candidatoDe(mismoNombre),
    candidatos: parecidos.slice(0, CANDIDATOS).map(candidatoDe),
    confianza: mismoNombre ? 'media' : 'sin_match',
  }
}
