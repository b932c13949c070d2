/*
 * Builds the coloured head of a business document, the box that names a party, and the bands for
 * the top and bottom of pages. The functions take plain data and return descriptions for pdfmake,
 * or the text for a band. Colours are asked of colores() while a piece is built, not when the
 * module loads. The two band makers take their text once and return a function that the engine
 * calls with page numbers.
 */
import type { DatosEmpresaDocumento } from './base'
import type { ImagenPdf } from './imagenes'
import { tamanoQueCabe } from './medidas'
import type { Franja, Pieza } from './motor'
import { caja, colores, espacio, LINEA, PIZARRA, regla, renglon, textoPdf } from './piezas'

interface CampoEncabezado {
  readonly etiqueta: string
  readonly valor: string
}

interface DatosEncabezado {
  empresa: DatosEmpresaDocumento
  folio: string
  campos: readonly CampoEncabezado[]
  logo?: ImagenPdf
  titulo?: string
}

/**
 * In points. The folio column, its accent bar and the size of the folio's letters all rest on this
 * width.
 */
const ANCHO_FOLIO = 216

const nombreEnGrande = (nombre: string): Pieza => {
  const { principal, acento } = colores()
  return {
    stack: [
      { text: nombre.toUpperCase(), fontSize: 13, bold: true, color: principal, characterSpacing: 0.2 },
      { canvas: [{ type: 'rect', x: 0, y: 0, w: 32, h: 2, color: acento }], margin: [0, 2, 0, 3] },
    ],
  }
}

/** What stands on the bands of each page: whose paper it is, and which one. */
export const textoFranja = ({ nombre }: Pick<DatosEmpresaDocumento, 'nombre'>, papel: string): string =>
  [nombre.toUpperCase(), papel].filter(Boolean).join('  ·  ')

/** Who hands it out, and which paper it is. */
export function encabezadoDocumento({ empresa, folio, campos, logo, titulo = '' }: DatosEncabezado): Pieza {
  const { principal, acento } = colores()
  // A missing phone or email drops out before the join, so the separator stands only between two
  // values.
  const contacto = [empresa.telefono && `Tel. ${empresa.telefono}`, empresa.email]
    .filter(Boolean)
    .join('  ·  ')
  // Rows without a value are left out instead of leaving a gap. The array goes into the columns as
  // one entry, which pdfmake stacks from top to bottom.
  const datos: Pieza[] = [
    ...(empresa.nombre ? [nombreEnGrande(empresa.nombre)] : []),
    ...(empresa.rfc ? [textoPdf(`RFC: ${empresa.rfc}`, { tamano: 8, negrita: true, color: principal })] : []),
    ...[empresa.direccion, contacto, empresa.web].filter(Boolean).map(t => textoPdf(t, { tamano: 7 })),
  ]
  const blanco = { color: 'white', bold: true, noWrap: true }
  const nombre = titulo.trim().toUpperCase()
  // Folio and title share one line and one size, so they are measured together. Of the 66 points
  // held back, 16 are the box's side margins and 8 the column gap; the rest is for the label.
  // Twenty capitals of 0.7 measure 14, and 150 / 14 gives size 10.7; short texts stop at 13.
  const fontSize = tamanoQueCabe([`${folio}${nombre}`], ANCHO_FOLIO - 66, 13)
  const folioYTitulo: Pieza = {
    columns: [
      {
        width: 'auto',
        text: [
          { text: 'FOLIO  ', fontSize: 8, characterSpacing: 1, ...blanco },
          { text: folio, fontSize, ...blanco },
        ],
      },
      { width: '*', text: nombre, alignment: 'right', fontSize, ...blanco },
    ],
    columnGap: 8,
  }
  return {
    columns: [
      {
        width: '*',
        margin: [4, 4, 8, 4],
        columns: [...(logo ? [{ image: logo, fit: [56, 56] as [number, number], width: 56 }] : []), datos],
        columnGap: 8,
      },
      {
        width: ANCHO_FOLIO,
        stack: [
          caja([folioYTitulo], { margen: [8, 4, 8, 4], fondo: principal }),
          { canvas: [{ type: 'rect', x: 0, y: 0, w: ANCHO_FOLIO, h: 3, color: acento }] },
          {
            margin: [6, 3, 6, 3],
            stack: campos.map(({ etiqueta, valor }) => ({
              margin: [0, 0, 0, 1],
              text: [
                { text: `${etiqueta}: `, bold: true, color: principal },
                { text: valor, color: PIZARRA },
              ],
              fontSize: 7,
            })),
          },
        ],
      },
    ],
    columnGap: 6,
  }
}

interface DatosParte {
  titulo: string
  nombre: string
  lineas: readonly string[]
  acento?: boolean
}

/** Whom it is for: "CLIENTE", "PROVEEDOR". */
export function bloqueParte({ titulo, nombre, lineas, acento = false }: DatosParte): Pieza {
  const tinta = acento ? colores().acento : colores().principal
  return {
    stack: [
      caja([{ text: titulo, color: 'white', fontSize: 7.8, bold: true, characterSpacing: 0.5 }], {
        margen: [7, 5, 7, 5],
        fondo: tinta,
      }),
      caja(
        [
          textoPdf(nombre, { tamano: 8.2, negrita: true, color: tinta }),
          ...(lineas.length ? [espacio(4)] : []),
          ...lineas.map(
            (linea): Pieza => ({ stack: [textoPdf(linea, { tamano: 7 })], margin: [0, 0, 0, 1.5] }),
          ),
        ],
        { margen: [7, 7, 7, 7], borde: { grosor: 0.6, color: LINEA } },
      ),
    ],
  }
}

/** On every page but the first, which has its own head. */
export const franjaEncabezadoPagina =
  (texto: string): Franja =>
  pagina => {
    // With nothing here, documento measures a height of 0 for page one and pulls the body up by
    // the height of the band that later pages carry.
    if (pagina === 1) return undefined
    const { principal, acento } = colores()
    return {
      stack: [
        caja([{ text: texto, color: 'white', fontSize: 7.5 }], { margen: [10, 5, 10, 5], fondo: principal }),
        regla(3, acento),
        espacio(8),
      ],
    }
  }

/**
 * The engine measures this once, as page 1 of 2, and keeps that height free on every page, so the
 * band must be equally high whatever the numbers say.
 */
export const franjaPiePagina =
  (texto: string): Franja =>
  (pagina, paginas) => {
    const { principal, acento } = colores()
    const blanco = { color: 'white', fontSize: 7 }
    return {
      stack: [
        espacio(8),
        regla(3, acento),
        caja([renglon(texto, `Página ${pagina} de ${paginas}`, blanco)], {
          margen: [10, 6, 10, 6],
          fondo: principal,
        }),
      ],
    }
  }
