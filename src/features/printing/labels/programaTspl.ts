import { formatearDinero } from '#ui/text/formato'
import type { Bloque } from '../escpos'
import { ubicarBarras } from './barras128'
import { type ConfigEtiquetas, formatearMm, type NivelQr } from './ConfigEtiquetas'
import { copiasValidas, type EtiquetaParaImprimir, textoQrEtiqueta } from './EtiquetaParaImprimir'
import { partirEnLineas, partirEntero } from './partirEnLineas'

/** Label printers burn eight points a millimetre. */
const PUNTOS_POR_MM = 8
/** Between the QR and what stands beside it. */
const HUECO = 12
const [ALTO_SKU, ALTO_PRECIO, ALTO_BARRAS] = [27, 35, 64]
/** Of a name in each of the printer's own letters. */
const ALTO_LINEA = { 3: 30, 2: 26, 1: 18 } as const

/** How many letters a QR of each size holds, from the smallest one on. */
const LETRAS_QR: Readonly<Record<NivelQr, readonly number[]>> = {
  L: [17, 32, 53, 78, 106, 134, 154, 192, 230, 271],
  M: [14, 26, 42, 62, 84, 106, 122, 152, 180, 213],
  Q: [11, 20, 32, 46, 60, 74, 86, 108, 130, 151],
  H: [7, 14, 24, 34, 44, 58, 64, 84, 98, 119],
}

/** Squares along one side of the QR that holds so many letters. */
function modulosQr(letras: number, nivel: NivelQr): number {
  const lugar = LETRAS_QR[nivel].findIndex(caben => caben >= letras)
  return 4 * (lugar < 0 ? LETRAS_QR[nivel].length + 1 : lugar + 1) + 17
}

/** What may stand between quotes: inches (½”) as the printer's alphabet has them. Some control characters are orders, too. */
const limpiarTextoTspl = (texto: string) =>
  texto
    .replace(/["“”‘’]/g, "'")
    .replace(/[–—]/g, '-')
    .replaceAll('\\', '/')
    .replace(/\p{Cc}/gu, ' ')

/** Measures of a label, in points. */
function medir(etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas) {
  const ancho = Math.round(config.anchoMm * PUNTOS_POR_MM)
  const alto = Math.round(config.altoMm * PUNTOS_POR_MM)
  const margen = Math.max(Math.round(Math.min(ancho, alto) * 0.06), 8)
  const modulos = modulosQr(textoQrEtiqueta(etiqueta).length, config.nivelEccQr)
  const cabe = Math.floor((alto - 2 * margen) / modulos)
  const celda = Math.max(Math.min(config.celdaQr, cabe), 1)
  const x = margen + modulos * celda + HUECO
  return {
    ancho,
    alto,
    margen,
    celda,
    x,
    yQr: Math.max(Math.round((alto - modulos * celda) / 2), 0),
    anchoTexto: ancho - x - margen,
  }
}

/** Narrower than that the label has its QR alone. */
const ANCHO_MINIMO = 48

/** The printer's own letters, the largest first, and how wide they are. */
const LETRAS = [
  [3, 16],
  [2, 12],
  [1, 8],
] as const

/** A price or code that is cut off is another one: it gets smaller, loses what says nothing, or isn't there. */
function queCabe(valores: readonly string[], ancho: number, letras: readonly (typeof LETRAS)[number][]) {
  for (const [letra, puntos] of letras)
    for (const valor of valores) if (valor.length * puntos <= ancho) return { letra, valor }
  return undefined
}

/** "DETERGEN" and "TE" are no words: the letters get smaller first. */
const letraDeNombre = (nombre: string, ancho: number): (typeof LETRAS)[number] => {
  const larga = Math.max(...nombre.split(/\s+/).map(palabra => palabra.length))
  return LETRAS.find(([, puntos]) => larga * puntos <= ancho) ?? LETRAS[2]
}

const formasDePrecio = (precio: number) =>
  [{}, { omitirCeros: true }, { omitirCeros: true, miles: false }].map(como => formatearDinero(precio, como))

/** What stands beside the QR, from top to bottom. What would run into the next label is left out. */
function columna(etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas) {
  const { ancho, alto, margen, x, anchoTexto } = medir(etiqueta, config)
  if (anchoTexto < ANCHO_MINIMO) return { lineas: [], conBarras: false, conPrecio: false }
  const texto = (y: number, letra: 1 | 2 | 3, valor: string) => `TEXT ${x},${y},"${letra}",0,1,1,"${valor}"`
  const suyo = limpiarTextoTspl(etiqueta.sku.trim())
  const sku = suyo ? queCabe([suyo], anchoTexto, LETRAS.slice(1)) : undefined
  const precio =
    config.incluirPrecio && etiqueta.precio !== undefined
      ? queCabe(formasDePrecio(etiqueta.precio), anchoTexto, LETRAS)
      : undefined
  const escrito = limpiarTextoTspl(etiqueta.nombre).toUpperCase()
  const grande = letraDeNombre(escrito, anchoTexto)
  const debajo = (sku ? ALTO_SKU : 0) + (precio === undefined ? 0 : ALTO_PRECIO)

  const codigo = etiqueta.codigoBarras.trim()
  // In other letters it would be the code of another article.
  const seEscribe = config.incluirCodigoBarras && limpiarTextoTspl(codigo) === codigo
  const cabeDebajo = margen + ALTO_LINEA[grande[0]] + 5 + debajo + ALTO_BARRAS <= alto
  const barras =
    seEscribe && cabeDebajo ? ubicarBarras(codigo, { desde: x - HUECO, hasta: ancho, x }) : undefined

  const libre = alto - 2 * margen - debajo - (barras ? ALTO_BARRAS : 0)
  const {
    letra: [letra],
    lineas: nombre,
  } = partirEntero(escrito, [grande, LETRAS[1]], ([cual, puntos]) =>
    partirEnLineas(
      escrito,
      linea => linea.length * puntos <= anchoTexto,
      Math.max(Math.floor(libre / ALTO_LINEA[cual]), 1),
    ),
  )
  const altoLinea = ALTO_LINEA[letra]
  const lineas = nombre.map((linea, i) => texto(margen + i * altoLinea, letra, linea))
  let y = margen + nombre.length * altoLinea + 5
  if (sku && y + ALTO_SKU <= alto) {
    lineas.push(texto(y, sku.letra, sku.valor))
    y += ALTO_SKU
  }
  if (precio !== undefined && y + ALTO_SKU <= alto) {
    lineas.push(texto(y, precio.letra, precio.valor))
    y += ALTO_PRECIO
  }
  if (barras) {
    const { x, puntos } = barras
    y = Math.max(y, alto - margen - ALTO_BARRAS)
    lineas.push(`BARCODE ${x},${y},"128",40,1,0,${puntos},${puntos * 2},"${codigo}"`)
  }
  return { lineas, conBarras: barras !== undefined, conPrecio: precio !== undefined }
}

export const llevaBarrasTspl = (etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas): boolean =>
  columna(etiqueta, config).conBarras

/** Whether its price is on it, or doesn't have to be. */
export const cabePrecioTspl = (etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas): boolean =>
  !config.incluirPrecio || etiqueta.precio === undefined || columna(etiqueta, config).conPrecio

/** The job of one article, in the language of label printers: the printer repeats the label by itself. */
export function programaTspl(etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas): string {
  const { margen, celda, yQr } = medir(etiqueta, config)
  const qr = limpiarTextoTspl(textoQrEtiqueta(etiqueta))
  return [
    `SIZE ${formatearMm(config.anchoMm)} mm,${formatearMm(config.altoMm)} mm`,
    `GAP ${formatearMm(config.gapMm)} mm,0`,
    'DIRECTION 1',
    'REFERENCE 0,0',
    `DENSITY ${config.densidad}`,
    `SPEED ${config.velocidad}`,
    'CODEPAGE 1252',
    'CLS',
    `QRCODE ${margen},${yQr},${config.nivelEccQr},${celda},A,0,M2,S0,"${qr}"`,
    ...columna(etiqueta, config).lineas,
    `PRINT ${Math.max(copiasValidas(etiqueta.copias), 1)},1`,
    '\n',
  ].join('\n')
}

/** Letters beyond the printer's own alphabet become question marks. */
const bytesTspl = (texto: string): Bloque =>
  Uint8Array.from(
    Array.from(texto, letra => letra.codePointAt(0)!).map(codigo => (codigo > 255 ? 63 : codigo)),
  )

/** One block for each article. */
export const programasEtiquetas = (
  etiquetas: readonly EtiquetaParaImprimir[],
  config: ConfigEtiquetas,
): Bloque[] =>
  etiquetas.filter(({ copias }) => copias >= 1).map(etiqueta => bytesTspl(programaTspl(etiqueta, config)))
