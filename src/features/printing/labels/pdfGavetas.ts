import { anchoTexto, tamanoQueCabe } from '#business/paper/medidas'
import { documento, type Pieza } from '#business/paper/motor'
import { cuadrosQr } from '#ui/images/cuadrosQr'
import { formatearDinero } from '#ui/text/formato'
import type { AjustesEtiquetaGaveta } from './AjustesEtiquetaGaveta'
import type { EtiquetaGaveta } from './EtiquetaGaveta'
import { partirEnLineas } from './partirEnLineas'
import { paginaEtiqueta } from './pdfEtiquetas'

const MARGEN = 6.236
const LADO_QR = 34
const INTERLINEA = 1.15
const TAMANO_LUGAR = 7.5

interface Parrafo {
  readonly texto: string | false
  readonly tamano: number
  readonly lineas: number
  readonly negrita?: boolean
}

const textoQr = ({ clave, descripcion }: EtiquetaGaveta) => (clave ? `REABASTO|${clave}` : descripcion)

function parrafos(etiqueta: EtiquetaGaveta, ajustes: AjustesEtiquetaGaveta): Parrafo[] {
  const { numeroParte, codigoArticulo, marca, descripcion, oem, aplicaciones, medidas } = etiqueta
  const { mostrarCodigoFabricante, mostrarMedida } = ajustes
  const referencia = numeroParte.trim() || codigoArticulo.trim()
  return [
    {
      texto: mostrarCodigoFabricante && referencia && [marca, referencia].filter(Boolean).join(' · '),
      tamano: 10,
      lineas: 2,
      negrita: true,
    },
    { texto: descripcion, tamano: 7.2, lineas: 4 },
    { texto: mostrarCodigoFabricante && oem && `OEM: ${oem}`, tamano: 6.5, lineas: 2 },
    { texto: aplicaciones, tamano: 6.5, lineas: 2 },
    { texto: mostrarMedida && medidas, tamano: 6.2, lineas: 2 },
  ]
}

/** What fits one under the other: first of all each text gets a line, then the longer ones lose their last. */
function acomodar(textos: readonly Parrafo[], ancho: number, alto: number) {
  const partes = textos.flatMap(({ texto, tamano, lineas, negrita }) => {
    const partidas = partirEnLineas(texto || '', linea => anchoTexto(linea) * tamano <= ancho, lineas)
    return partidas.length ? { partidas, tamano, negrita } : []
  })
  const altura = () => partes.reduce((suma, { partidas, tamano }) => suma + partidas.length * tamano, 0)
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
  const qr = mostrarQrReposicion ? cuadrosQr(textoQr(etiqueta), 'L') : undefined
  const columna = ancho - 2 * MARGEN - (qr ? LADO_QR + 4 : 0)
  const lugar = mostrarUbicacion && etiqueta.ubicacion
  const precio = mostrarPrecioPublico && formatearDinero(etiqueta.precioPublico)
  const altoPie = lugar || precio ? 13 : 0
  const piezas: Pieza[] = []
  const escribir = (text: string, fontSize: number, x: number, y: number, bold = false) =>
    piezas.push({ text, fontSize, bold, noWrap: true, absolutePosition: { x, y } })

  let y = MARGEN
  for (const { texto, tamano, negrita } of acomodar(
    parrafos(etiqueta, ajustes),
    columna,
    alto - 2 * MARGEN - altoPie,
  )) {
    escribir(texto, tamano, MARGEN, y, negrita)
    y += tamano * INTERLINEA
  }

  const yPie = alto - MARGEN - 10.6
  const anchoPrecio = precio ? anchoTexto(precio) * 8 + 4 : 0
  if (lugar) {
    const tamano = tamanoQueCabe([lugar], columna - anchoPrecio - 6, TAMANO_LUGAR)
    const w = anchoTexto(lugar) * tamano + 6
    piezas.push({
      absolutePosition: { x: MARGEN, y: yPie },
      canvas: [{ type: 'rect', x: 0, y: 0, w, h: 10.6, lineWidth: 0.7 }],
    })
    escribir(lugar, tamano, MARGEN + 3, yPie + (10.6 - tamano * INTERLINEA) / 2, true)
  }
  if (precio) escribir(precio, 8, MARGEN + columna - anchoPrecio + 4, yPie + 0.7, true)

  if (qr) {
    const celda = LADO_QR / qr.lado
    piezas.push({
      absolutePosition: { x: ancho - MARGEN - LADO_QR, y: MARGEN },
      canvas: qr.tramos.map(({ x, y, largo }) => ({
        type: 'rect',
        x: x * celda,
        y: y * celda,
        w: largo * celda,
        h: celda,
        lineWidth: 0,
        color: 'black',
      })),
    })
  }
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
