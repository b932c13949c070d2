import { leerObjeto, leerObjetos, leerPositivoDecimal, leerTexto } from '#data/database/valores'

/** Of one article in one job. */
export const MAXIMO_COPIAS = 500

/** What the label of an article says, and how many of them there are. */
export interface EtiquetaParaImprimir {
  readonly nombre: string
  readonly sku: string
  readonly codigoBarras: string
  /** What the customer pays; none where it has no price. */
  readonly precio?: number
  readonly copias: number
  /** UUID of the article, or of its size, where it is one of the catalogue. */
  readonly articulo?: string
}

export const ETIQUETA_PRUEBA: EtiquetaParaImprimir = {
  nombre: 'PRUEBA ETIQUETA ÑANDÚ',
  sku: 'PRUEBA-01',
  codigoBarras: '7501234567890',
  precio: 123.45,
  copias: 1,
}

export const copiasValidas = (copias: number): number =>
  Math.min(Math.max(Math.trunc(copias) || 0, 0), MAXIMO_COPIAS)

export const contarEtiquetas = (etiquetas: readonly EtiquetaParaImprimir[]): number =>
  etiquetas.reduce((suma, { copias }) => suma + copiasValidas(copias), 0)

/** What another page opened this one with. */
export const leerEtiquetas = (argumentos: unknown): EtiquetaParaImprimir[] =>
  leerObjetos(leerObjeto(argumentos).etiquetas).map(etiqueta => ({
    nombre: leerTexto(etiqueta.nombre),
    sku: leerTexto(etiqueta.sku),
    codigoBarras: leerTexto(etiqueta.codigoBarras),
    precio: leerPositivoDecimal(etiqueta.precio),
    copias: copiasValidas(Number(etiqueta.copias)),
    articulo: leerTexto(etiqueta.articulo) || undefined,
  }))

const MAXIMO_QR = 120
const MINIMO_QR = 42

/**
 * "NAME|SKU", which every field for codes reads as that article; its barcode names one that has no SKU. Short ones are filled up with blanks, so that the QRs of a
 * roll are alike.
 */
export function textoQrEtiqueta({
  nombre,
  sku,
  codigoBarras,
}: Pick<EtiquetaParaImprimir, 'nombre' | 'sku' | 'codigoBarras'>): string {
  const codigo = sku.trim() || codigoBarras.trim()
  const clave = codigo && `|${codigo}`
  const limpio = nombre
    .replace(/[|｜`]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
  const corto = limpio.slice(0, Math.max(MAXIMO_QR - clave.length, 0)).trim()
  return (corto + clave).padEnd(MINIMO_QR)
}
