/*
 * Draws the labels of drawers, one page each: texts from the top, place and price at the foot, and
 * a QR at the right where there is width for it. The width is settled first, then the height of
 * the foot, and only what remains is given to the texts. These come as a ranked list that is
 * broken into lines and shortened until it fits. All measures are in points, and every piece has
 * its absolute position, so nothing moves to make room for anything else.
 */
import { anchoTexto, tamanoQueCabe } from '#business/paper/medidas'
import { documento, type Pieza } from '#business/paper/motor'
import { codigoQr } from '#business/paper/piezas'
import { formatearDinero } from '#ui/text/formato'
import type { AjustesEtiquetaGaveta } from './AjustesEtiquetaGaveta'
import type { EtiquetaGaveta } from './EtiquetaGaveta'
import { partirEnLineas } from './partirEnLineas'
import { paginaEtiqueta } from './pdfEtiquetas'

const MARGEN = 6.236
const LADO_QR = 34
const INTERLINEA = 1.15
const TAMANO_LUGAR = 7.5
/** Smaller letters nobody reads on a shelf. */
const TAMANO_MINIMO = 4.5
/** Narrower than that, what stands beside the QR says nothing any more: a small label goes without it. */
const ANCHO_MINIMO = 60

/**
 * The text is false where a setting leaves it out; lineas is the most it may take, not what it
 * gets.
 */
interface Parrafo {
  readonly texto: string | false
  readonly tamano: number
  readonly lineas: number
  readonly negrita?: boolean
}

/**
 * Without a key the QR carries the plain description and no prefix.
 */
const textoQr = ({ clave, descripcion }: EtiquetaGaveta) => (clave ? `REABASTO|${clave}` : descripcion)

function parrafos(etiqueta: EtiquetaGaveta, ajustes: AjustesEtiquetaGaveta, ancho: number): Parrafo[] {
  const { numeroParte, codigoArticulo, marca, descripcion, oem, aplicaciones, medidas } = etiqueta
  const { mostrarCodigoFabricante, mostrarMedida } = ajustes
  // The part number wins; the code of the article stands in where it is blank. With neither, the
  // brand isn't written either.
  const referencia = numeroParte.trim() || codigoArticulo.trim()
  const pieza =
    (mostrarCodigoFabricante && referencia && [marca, referencia].filter(Boolean).join(' · ')) || ''
  // The order is also the rank: when height is short, texts are given up from the end, the
  // measures before the description.
  return [
    {
      texto: pieza,
      // Without its second line it would have lost the number.
      tamano: Math.max(7, tamanoQueCabe([pieza], ancho, 10)),
      lineas: 2,
      negrita: true,
    },
    { texto: descripcion, tamano: 7.2, lineas: 4 },
    { texto: mostrarCodigoFabricante && oem && `OEM: ${oem}`, tamano: 6.5, lineas: 2 },
    { texto: mostrarMedida && aplicaciones, tamano: 6.5, lineas: 2 },
    { texto: mostrarMedida && medidas, tamano: 6.2, lineas: 2 },
  ]
}

/** What fits one under the other: first of all each text gets a line, then the longer ones lose their last. */
function acomodar(textos: readonly Parrafo[], ancho: number, alto: number) {
  const partes = textos.flatMap(({ texto, lineas, negrita, ...suyo }) => {
    // No letter may be taller than the room there is, or not even a single line would fit.
    const tamano = Math.min(suyo.tamano, alto / INTERLINEA)
    // Texts that are switched off or empty give no lines and drop out here, so they take no
    // height.
    const partidas = partirEnLineas(texto || '', linea => anchoTexto(linea) * tamano <= ancho, lineas)
    return partidas.length ? { partidas, tamano, negrita } : []
  })
  const altura = () => partes.reduce((suma, { partidas, tamano }) => suma + partidas.length * tamano, 0)
  // Each round takes one line, so it comes to an end. Texts of 2, 4 and 1 lines become 2, 3, 1,
  // then 2, 2, 1, then 2, 1, 1, then 1, 1, 1; after that whole texts go, the last one first.
  while (partes.length && altura() * INTERLINEA > alto) {
    const larga = partes.findLast(({ partidas }) => partidas.length > 1)
    if (larga) larga.partidas.pop()
    else partes.pop()
  }
  return partes.flatMap(({ partidas, ...estilo }) => partidas.map(texto => ({ texto, ...estilo })))
}

function pagina(etiqueta: EtiquetaGaveta, ajustes: AjustesEtiquetaGaveta): Pieza[] {
  const { ancho, alto } = paginaEtiqueta(ajustes)
  const { mostrarQrReposicion, mostrarUbicacion, mostrarPrecioPublico } = ajustes
  const util = ancho - 2 * MARGEN
  const alLado = util - LADO_QR - 4
  // A 30 mm label has 72.6 points between its margins and would keep 34.6 beside the QR, so it
  // goes without and the texts get the full width.
  const conQr = mostrarQrReposicion && alLado >= ANCHO_MINIMO
  const columna = conQr ? alLado : util
  const lugar = mostrarUbicacion && etiqueta.ubicacion
  // "$0.00" on a shelf is no price.
  const precio = mostrarPrecioPublico && etiqueta.precioPublico > 0 && formatearDinero(etiqueta.precioPublico)
  // The price is always set at 8 points; the 4 more keep it apart from the place.
  const anchoPrecio = precio ? anchoTexto(precio) * 8 + 4 : 0
  const tamanoLugar = (libre: number) => tamanoQueCabe([lugar || ''], libre - 6, TAMANO_LUGAR)
  // Both share one row as long as the place stays legible in what the price leaves. Otherwise the
  // price gets a row of its own, for which ten more points are set aside.
  const juntos = !lugar || !precio || tamanoLugar(columna - anchoPrecio) >= TAMANO_MINIMO
  const altoPie = (lugar || precio ? 13 : 0) + (juntos ? 0 : 10)
  const piezas: Pieza[] = []
  const escribir = (text: string, fontSize: number, x: number, y: number, bold = false) =>
    piezas.push({ text, fontSize, bold, noWrap: true, absolutePosition: { x, y } })

  let y = MARGEN
  for (const { texto, tamano, negrita } of acomodar(
    parrafos(etiqueta, ajustes, columna),
    columna,
    alto - 2 * MARGEN - altoPie,
  )) {
    escribir(texto, tamano, MARGEN, y, negrita)
    y += tamano * INTERLINEA
  }

  const yPie = alto - MARGEN - 10.6
  if (lugar) {
    // Has to use the same width as the decision above. The 6 points taken off there return here as
    // the frame's padding, 3 on each side.
    const tamano = tamanoLugar(juntos ? columna - anchoPrecio : columna)
    const w = anchoTexto(lugar) * tamano + 6
    piezas.push({
      absolutePosition: { x: MARGEN, y: yPie },
      canvas: [{ type: 'rect', x: 0, y: 0, w, h: 10.6, lineWidth: 0.7 }],
    })
    escribir(lugar, tamano, MARGEN + 3, yPie + (10.6 - tamano * INTERLINEA) / 2, true)
  }
  // Ends at the right edge of the column, because its own width was taken off. In a row of its own
  // it starts at the left, above the frame.
  if (precio && juntos) escribir(precio, 8, MARGEN + columna - anchoPrecio + 4, yPie + 0.7, true)
  else if (precio) escribir(precio, 8, MARGEN, yPie - 10, true)

  if (conQr)
    piezas.push({
      absolutePosition: { x: ancho - MARGEN - LADO_QR, y: MARGEN },
      ...codigoQr(textoQr(etiqueta), LADO_QR),
    })
  return piezas
}

/** One page for each drawer. */
export const generarPdfEtiquetasGaveta = (
  etiquetas: readonly EtiquetaGaveta[],
  ajustes: AjustesEtiquetaGaveta,
): Promise<Uint8Array> =>
  documento(paginaEtiqueta(ajustes), {
    cuerpo: etiquetas.map((etiqueta, i) => ({
      stack: pagina(etiqueta, ajustes),
      ...(i && { pageBreak: 'before' }),
    })),
  })
