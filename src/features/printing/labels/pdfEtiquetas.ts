/*
 * Lays out article labels and turns them into a PDF with one page for each copy. A single function
 * computes the layout in points: the QR comes first, then the room left beside it decides the SKU,
 * the price, the bars and at last the size of the name. The page and the question whether a label
 * has its barcode both come from that layout, so they can't disagree. Whatever a scanner reads is
 * kept on the dot grid of a label printer; texts may stand anywhere.
 */
import type { Content } from 'pdfmake/interfaces'
import { anchoTexto, tamanoQueCabe } from '#business/paper/medidas'
import { documento, type Hoja, type Pieza } from '#business/paper/motor'
import { acotar } from '#data/database/valores'
import { cuadrosQr } from '#ui/images/cuadrosQr'
import { formatearDinero } from '#ui/text/formato'
import { ubicarBarras } from './barras128'
import type { ConfigEtiquetas } from './ConfigEtiquetas'
import { copiasValidas, type EtiquetaParaImprimir, textoQrEtiqueta } from './EtiquetaParaImprimir'
import { MAXIMO_PAGINAS } from './partirEnDocumentos'
import { partirEnLineas, partirEntero } from './partirEnLineas'

const PT_POR_MM = 72 / 25.4
/** What a label printer burns: whatever a scanner reads is drawn in whole ones. */
const PUNTO = PT_POR_MM / 8
/**
 * Used both to reckon how many lines fit and to step from one to the next; the two have to agree.
 */
const INTERLINEA = 1.15
/** Smaller letters nobody reads. */
const TAMANO_MINIMO = 4

/**
 * No margins, since everything on a label has its absolute position. The labels of drawers use
 * this page too.
 */
export const paginaEtiqueta = ({ anchoMm, altoMm }: Pick<ConfigEtiquetas, 'anchoMm' | 'altoMm'>): Hoja => ({
  ancho: anchoMm * PT_POR_MM,
  alto: altoMm * PT_POR_MM,
  margenes: [0, 0, 0, 0],
})

interface Linea {
  readonly texto: string
  readonly tamano: number
  readonly negrita?: boolean
}

const altoDe = (lineas: readonly Linea[]) =>
  lineas.reduce((suma, { tamano }) => suma + tamano * INTERLINEA, 0)

interface Rectangulo {
  readonly x: number
  readonly y: number
  readonly w: number
  readonly h: number
}

/** Where everything stands on a label, in points of the page: QR at the left, texts and bars beside it. */
function componer(etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas) {
  const { ancho, alto } = paginaEtiqueta(config)
  // Padding and letters grow with the height, within limits. At 25 mm, or 70.87 points, the
  // padding is 4.25, the letters 7.87 and the usable height 62.36.
  const relleno = acotar(alto * 0.06, 2, 12)
  const fuente = acotar(alto / 9, 5, 11)
  const util = alto - 2 * relleno

  const { lado, tramos } = cuadrosQr(textoQrEtiqueta(etiqueta), config.nivelEccQr)
  // Modules are whole dots, rounded down: 176 usable dots for 29 modules give 6 each. It is never
  // less than one dot, even if the QR is then taller than the usable height.
  const celda = Math.max(Math.floor(util / PUNTO / lado), 1) * PUNTO
  // The corner is rounded to the grid as well, or whole modules would still begin between two
  // dots.
  const [xQr, yQr] = [relleno, (alto - celda * lado) / 2].map(lugar => Math.round(lugar / PUNTO) * PUNTO) as [
    number,
    number,
  ]
  const negro: Rectangulo[] = tramos.map(({ x, y, largo }) => ({
    x: xQr + x * celda,
    y: yQr + y * celda,
    w: largo * celda,
    h: celda,
  }))

  const finQr = xQr + lado * celda
  const x = finQr + relleno
  // May be zero or less on a narrow label; then no text is written beside the QR.
  const libre = ancho - x - relleno
  const enUnaLinea = (texto: string, tamano: number, negrita = false): Linea[] =>
    texto && libre > 0 ? [{ texto, tamano: tamanoQueCabe([texto], libre, tamano), negrita }] : []
  const precio = config.incluirPrecio ? etiqueta.precio : undefined
  const datos = [
    ...enUnaLinea(etiqueta.sku.trim(), fuente * 0.85),
    ...(precio === undefined ? [] : enUnaLinea(formatearDinero(precio), fuente, true)),
  ]

  const codigo = etiqueta.codigoBarras.trim()
  const altoBarras = util * 0.28
  const altoConBarras = 2 + altoBarras + fuente * 0.7 * INTERLINEA
  // Bars must leave room for at least one line of the name at full size, besides the SKU and the
  // price.
  const cabeDebajo = fuente * INTERLINEA + altoDe(datos) + altoConBarras <= util
  // Reckoned in dots from here on. The start is rounded up and the end of the page down, so
  // rounding never takes more room than there is.
  const barras =
    config.incluirCodigoBarras && cabeDebajo
      ? ubicarBarras(codigo, {
          desde: Math.round(finQr / PUNTO),
          hasta: Math.floor(ancho / PUNTO),
          x: Math.ceil(x / PUNTO),
        })
      : undefined

  // Capitals are wider, so they are made before anything is measured.
  const escrito = etiqueta.nombre.toUpperCase()
  // "DETERGE" and "NTE" are no words: the letters get smaller first.
  const grande = Math.max(TAMANO_MINIMO, tamanoQueCabe(escrito.split(/\s+/), libre, fuente))
  // Steps of half a point down to the minimum: 7.87 gives seven more sizes, 7.37 to 4.37. Where
  // the name already starts at the minimum there are none.
  const menores = Array.from(
    { length: Math.floor((grande - TAMANO_MINIMO) * 2) },
    (_, i) => grande - (i + 1) / 2,
  )
  // The name gets what the others leave. At least one line is tried even if there is no height for
  // it; the loop further down takes away what is too much.
  const paraNombre = util - altoDe(datos) - (barras ? altoConBarras : 0)
  const { letra: tamano, lineas: partido } = partirEntero(escrito, [grande, ...menores], tamano =>
    partirEnLineas(
      escrito,
      linea => anchoTexto(linea) * tamano <= libre,
      Math.max(Math.floor(paraNombre / (tamano * INTERLINEA)), 1),
    ),
  )
  const nombre = partido.map(texto => ({ texto, tamano, negrita: true }))

  const lineas = [...nombre, ...datos]
  // The last goes first: the price, then the SKU, then the end of the name.
  while (altoDe(lineas) > alto) lineas.pop()
  let y = (alto - altoDe(lineas) - (barras ? altoConBarras : 0)) / 2
  // Moves y down with each line, so it has to run before the bars, which begin two points below
  // the last text.
  const textos = lineas.map(linea => {
    const lugar = { ...linea, x, y }
    y += linea.tamano * INTERLINEA
    return lugar
  })
  if (barras) {
    let desde = barras.x
    for (const [i, grueso] of barras.anchos.entries()) {
      const w = grueso * barras.puntos
      // Even widths are bars, odd ones gaps. They join the modules of the QR in one drawing.
      if (i % 2 === 0) negro.push({ x: desde * PUNTO, y: y + 2, w: w * PUNTO, h: altoBarras })
      desde += w
    }
    const tamano = tamanoQueCabe([codigo], ancho - x, fuente * 0.7)
    textos.push({ texto: codigo, tamano, negrita: false, x: barras.x * PUNTO, y: y + 2 + altoBarras })
  }
  return { negro, textos, conBarras: barras !== undefined }
}

export const llevaBarrasPdf = (etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas): boolean =>
  componer(etiqueta, config).conBarras

function pagina(etiqueta: EtiquetaParaImprimir, config: ConfigEtiquetas): Content[] {
  const { negro, textos } = componer(etiqueta, config)
  return [
    {
      absolutePosition: { x: 0, y: 0 },
      canvas: negro.map(lugar => ({ type: 'rect', ...lugar, lineWidth: 0, color: 'black' })),
    },
    ...textos.map(({ texto, tamano, negrita, x, y }) => ({
      text: texto,
      fontSize: tamano,
      bold: negrita,
      noWrap: true,
      absolutePosition: { x, y },
    })),
  ]
}

/** One page for each label. */
export function documentoPdfEtiquetas(
  etiquetas: readonly EtiquetaParaImprimir[],
  config: ConfigEtiquetas,
): Promise<Uint8Array> {
  const cuerpo: Pieza[] = []
  for (const etiqueta of etiquetas) {
    // The limit holds for the whole document: after 1990 pages, an article with 30 copies gets 10.
    const copias = Math.min(copiasValidas(etiqueta.copias), MAXIMO_PAGINAS - cuerpo.length)
    if (copias <= 0) continue
    const stack = pagina(etiqueta, config)
    // The layout is made once for each article. The very first page has no break before it, or the
    // document would begin with an empty one.
    for (let i = 0; i < copias; i++) cuerpo.push({ stack, ...(cuerpo.length && { pageBreak: 'before' }) })
  }
  return documento(paginaEtiqueta(config), { cuerpo })
}
