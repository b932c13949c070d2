import type { Alignment, ContentCanvas, CustomTableLayout } from 'pdfmake/interfaces'
import { cuadrosQr } from '#ui/images/cuadrosQr'
import { colorPdf, paletaDocumento } from './base'
import type { Pieza } from './motor'

/** Greys that all documents share. */
export const PIZARRA = '#3D4F63'
export const LINEA = '#D5DCE5'
export const CEBRA = '#F3F5F8'

type Lados = readonly [izquierda: number, arriba: number, derecha: number, abajo: number]

export const colores = () => {
  const { colorPrincipal, colorAcento } = paletaDocumento()
  return { principal: colorPdf(colorPrincipal), acento: colorPdf(colorAcento) }
}

export const centrado = (text: string, fontSize: number, bold = false): Pieza => ({
  text,
  fontSize,
  bold,
  alignment: 'center',
})

/** A QR of just that size: the writer's own has squares of whole points, and ends up half as large. */
export function codigoQr(texto: string, lado: number): ContentCanvas {
  const { lado: cuadros, tramos } = cuadrosQr(texto, 'L')
  const cuadro = lado / cuadros
  return {
    canvas: tramos.map(({ x, y, largo }) => ({
      type: 'rect',
      x: x * cuadro,
      y: y * cuadro,
      w: largo * cuadro,
      h: cuadro,
      lineWidth: 0,
      color: 'black',
    })),
  }
}

/** Room between two pieces. */
export const espacio = (alto: number): Pieza => ({ stack: [], margin: [0, alto, 0, 0] })

interface OpcionesCaja {
  /** Between border and content. */
  margen?: Lados
  fondo?: string
  borde?: { grosor: number; color: string; lados?: readonly [boolean, boolean, boolean, boolean] }
}

const SIN_MARGEN: Lados = [0, 0, 0, 0]

/** A box as wide as its surroundings. */
export function caja(
  contenido: readonly Pieza[],
  { margen = SIN_MARGEN, fondo, borde }: OpcionesCaja,
): Pieza {
  const [izquierda, arriba, derecha, abajo] = borde?.lados ?? [true, true, true, true]
  const grosor = (visible: boolean) => (borde && visible ? borde.grosor : 0)
  return {
    table: { widths: ['*'], body: [[{ stack: [...contenido], fillColor: fondo }]] },
    layout: {
      hLineWidth: i => grosor(i === 0 ? arriba : abajo),
      vLineWidth: i => grosor(i === 0 ? izquierda : derecha),
      hLineColor: () => borde?.color ?? null,
      vLineColor: () => borde?.color ?? null,
      paddingLeft: () => margen[0],
      paddingTop: () => margen[1],
      paddingRight: () => margen[2],
      paddingBottom: () => margen[3],
    },
  }
}

/** A line across the whole width. */
export const regla = (grosor: number, color = 'black'): Pieza =>
  caja([], { borde: { grosor, color, lados: [false, false, false, true] } })

/** A word at the left and its value at the right. */
export const renglon = (
  etiqueta: string,
  valor: string,
  estilo: { fontSize?: number; bold?: boolean; color?: string } = {},
): Pieza => ({
  columns: [
    { text: etiqueta, width: '*' },
    { text: valor, width: 'auto', alignment: 'right', noWrap: true },
  ],
  columnGap: 6,
  ...estilo,
})

/** Columns of a table that share its width by weight. */
export function anchosPorPeso(pesos: readonly number[]): string[] {
  const suma = pesos.reduce((a, b) => a + b, 0)
  return pesos.map(peso => `${(peso * 100) / suma}%`)
}

export interface EstiloTexto {
  alineacion?: Alignment
  color?: string
  tamano?: number
  negrita?: boolean
}

/** The usual text of a document. */
export const textoPdf = (
  texto: string,
  { alineacion = 'left', color = PIZARRA, tamano = 8.5, negrita = false }: EstiloTexto = {},
): Pieza => ({
  text: texto.replace(/\r\n?/g, '\n'),
  alignment: alineacion,
  color,
  fontSize: tamano,
  bold: negrita,
})

/** White, for a row that the table fills. */
export const celdaEncabezado = (texto: string, alineacion: Alignment = 'left'): Pieza =>
  textoPdf(texto, { alineacion, color: 'white', tamano: 7.2, negrita: true })

interface OpcionesRejilla {
  /** The colour of a row; a coloured head and every second row shaded where nothing is said. */
  fondo?: (fila: number) => string | null
  /** Left over and under the text of a row. */
  aire?: (fila: number) => number
  linea?: { grosor: number; color: string }
}

const FINA = { grosor: 0.5, color: LINEA }

/** Lines around every cell of a table, thin ones where nothing is said. */
export function rejilla({ fondo, aire = () => 4, linea = FINA }: OpcionesRejilla = {}): CustomTableLayout {
  const { acento } = colores()
  return {
    hLineWidth: () => linea.grosor,
    vLineWidth: () => linea.grosor,
    hLineColor: () => linea.color,
    vLineColor: () => linea.color,
    paddingLeft: () => 4,
    paddingRight: () => 4,
    paddingTop: aire,
    paddingBottom: aire,
    fillColor: fondo ?? (fila => (fila === 0 ? acento : fila % 2 ? null : CEBRA)),
  }
}

type ColumnaPdf = readonly [titulo: string, peso: number, alineacion?: Alignment]

/** Rows of text under a coloured head, every second one shaded. */
export function tablaPdf(columnas: readonly ColumnaPdf[], filas: readonly (readonly string[])[]): Pieza {
  return {
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: anchosPorPeso(columnas.map(([, peso]) => peso)),
      body: [
        columnas.map(([titulo, , alineacion]) => celdaEncabezado(titulo, alineacion)),
        ...filas.map(fila =>
          fila.map((texto, i) => textoPdf(texto, { tamano: 8, alineacion: columnas[i]?.[2] })),
        ),
      ],
    },
    layout: rejilla({ aire: () => 2 }),
  }
}

/** A panel under a title bar. */
export function seccionPdf(titulo: string, contenido: readonly Pieza[], { acento = false } = {}): Pieza {
  const fondo = acento ? colores().acento : colores().principal
  return {
    stack: [
      caja([{ text: titulo, color: 'white', fontSize: 8, bold: true }], { margen: [9, 5, 9, 5], fondo }),
      caja(contenido, {
        margen: [6, 6, 6, 6],
        borde: { grosor: 0.6, color: LINEA, lados: [true, false, true, true] },
      }),
    ],
  }
}
