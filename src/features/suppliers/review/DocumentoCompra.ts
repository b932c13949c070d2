import {
  leerEnteroFlexible,
  leerFechaFlexible,
  leerObjeto,
  leerObjetos,
  leerRealFlexible,
  leerTexto,
  textoONulo,
} from '#data/database/valores'
import { etiquetaMotor } from '#features/assistant/insigniaMotor'

/** A product that a line of the document may stand for. */
export interface CandidatoArticulo {
  readonly idArticulo: number
  readonly nombreArticulo: string
  readonly sku: string
  readonly imagenUrl?: string
  /** Weighed or measured: parts of one are stock too. */
  readonly permiteDecimales?: boolean
  /** Sold at 0 % or exempt. */
  readonly sinIva?: boolean
}

/** One line of a supplier's ticket or invoice, as read. */
export interface LineaLeida {
  /** The supplier's own code. */
  readonly codigo: string
  readonly descripcion: string
  readonly cantidad: number
  readonly unidad: string
  /** For one unit, as printed. */
  readonly costoUnitario: number
  /** 0.16; where missing, that of the product counts. */
  readonly tasaIva?: number
  /** No VAT at all, which isn't the same as 0 %. */
  readonly exento?: true
  readonly articuloSugerido?: CandidatoArticulo
  readonly candidatos: readonly CandidatoArticulo[]
  /** "alta": nobody needs to look; "media"; "sin_match". */
  readonly confianza: string
  /** Pieces in one unit of the document. */
  readonly factorConversion: number
  /** Somebody typed them: no guess takes their place. */
  readonly factorDicho?: true
  readonly unidadProveedor?: string
  readonly claveProdServ?: string
  readonly claveUnidad?: string
}

/** A supplier's document before anybody has looked it over. */
export interface DocumentoCompra {
  /** Who read it: "XML del CFDI". */
  readonly nombreMotor: string
  readonly proveedorTexto: string
  readonly rfcEmisor?: string
  /** Whom the cloud takes it to be from, by his number. */
  readonly idProveedorSugerido?: number
  readonly folio?: string
  /** The fiscal one. */
  readonly uuid?: string
  readonly fecha?: Date
  readonly preciosIncluyenIva: boolean
  /** It says that it will be paid later. */
  readonly aCredito?: boolean
  readonly total?: number
  /** By so much its total is less than its lines with VAT: taxes that whoever buys keeps back, less local ones on top. */
  readonly retenido?: number
  readonly lineas: readonly LineaLeida[]
  readonly advertencias: readonly string[]
  /** Under which its photos or papers wait for the receipt, see `Adjuntos`, and how many they are. */
  readonly idDocumentos?: string
  readonly archivos?: number
}

type Json = Record<string, unknown>

export const leerCandidato = (json: Json): CandidatoArticulo => ({
  idArticulo: leerEnteroFlexible(json.idArticulo) ?? 0,
  nombreArticulo: leerTexto(json.nombreArticulo),
  sku: leerTexto(json.sku),
  imagenUrl: textoONulo(json.imagenUrl),
  permiteDecimales: json.permiteDecimales === true,
  sinIva: json.sinIva === true,
})

function leerLinea(json: Json): LineaLeida {
  const factor = leerRealFlexible(json.factorConversion) ?? 1
  return {
    codigo: leerTexto(json.codigo),
    descripcion: leerTexto(json.descripcion),
    cantidad: leerRealFlexible(json.cantidad) ?? 1,
    unidad: leerTexto(json.unidad),
    costoUnitario: leerRealFlexible(json.costoUnitario) ?? 0,
    tasaIva: leerRealFlexible(json.tasaIva),
    ...(json.exento === true && { exento: true as const }),
    articuloSugerido: json.articuloSugerido ? leerCandidato(leerObjeto(json.articuloSugerido)) : undefined,
    candidatos: leerObjetos(json.candidatos).map(leerCandidato),
    confianza: textoONulo(json.confianza) ?? 'sin_match',
    factorConversion: factor > 0 ? factor : 1,
    ...(json.factorDicho === true && { factorDicho: true as const }),
    unidadProveedor: textoONulo(json.unidadProveedor),
    claveProdServ: textoONulo(json.claveProdServ),
    claveUnidad: textoONulo(json.claveUnidad),
  }
}

/** What the cloud answers for a picture or a PDF; also how a draft keeps a document. */
export function leerDocumentoCompra(json: Json): DocumentoCompra {
  const documento = leerObjeto(json.documento)
  return {
    nombreMotor: etiquetaMotor(leerTexto(json.motor), leerTexto(json.nombreMotor)),
    proveedorTexto: leerTexto(documento.proveedorTexto),
    rfcEmisor: textoONulo(documento.rfcEmisor),
    idProveedorSugerido: leerEnteroFlexible(leerObjeto(json.proveedorSugerido).idProveedor),
    folio: textoONulo(documento.folio),
    uuid: textoONulo(documento.uuid),
    fecha: leerFechaFlexible(documento.fecha),
    preciosIncluyenIva: documento.preciosIncluyenIva === true,
    aCredito: documento.aCredito === true,
    total: leerRealFlexible(documento.total),
    retenido: leerRealFlexible(documento.retenido),
    idDocumentos: textoONulo(documento.idDocumentos),
    archivos: leerEnteroFlexible(documento.archivos),
    lineas: leerObjetos(json.lineas).map(leerLinea),
    advertencias: Array.isArray(json.advertencias)
      ? json.advertencias.map(leerTexto).filter(texto => texto.trim())
      : [],
  }
}

export const documentoCompraAJson = ({
  nombreMotor,
  lineas,
  advertencias,
  ...documento
}: DocumentoCompra): Json => ({ nombreMotor, documento, lineas, advertencias })
