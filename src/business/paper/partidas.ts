/*
 * Turns the lines and the sums of a sales document into pdfmake pieces. Pictures inside formatted
 * descriptions load asynchronously, so `imagenesDePartidas` has to be awaited first and its map
 * handed to `tablaPartidas`, which builds the whole table synchronously. Photos of the articles
 * come separately, by position of the line. The totals take a path of their own: `filasDesglose`
 * formats the breakdown as label and value, and `bloqueTotales` lays such rows out around a rule.
 */
import { detalleVariante } from '#business/article/VarianteProducto'
import { articuloDeLinea } from '#business/document/articuloDeLinea'
import { cifrasVistas } from '#business/document/cifrasVistas'
import type { DocumentoVenta } from '#business/document/DocumentoVenta'
import { desgloseDocumento } from '#business/document/desglose'
import { codigoDeLinea, type LineaDocumento } from '#business/document/LineaDocumento'
import { nombreLineaConDetalle } from '#business/document/textosDocumento'
import { cantidadPesada, formatearCantidad, formatearDinero } from '#ui/text/formato'
import { bloquesDesdeHtml } from './html'
import type { ImagenPdf } from './imagenes'
import { tamanoQueCabe } from './medidas'
import type { Pieza } from './motor'
import {
  anchosPorPeso,
  caja,
  celdaEncabezado,
  colores,
  type EstiloTexto,
  PIZARRA,
  regla,
  rejilla,
  textoPdf,
} from './piezas'
import { bloquesAPdf, type ImagenesDeTexto, imagenesDeTexto } from './textoEnriquecido'

/** What a kit consists of. */
export const listaIncluye = ({ componentesKit }: LineaDocumento, estilo: EstiloTexto): Pieza[] =>
  componentesKit?.length
    ? [
        { stack: [textoPdf('Incluye:', { ...estilo, negrita: true })], margin: [0, 2, 0, 0] },
        ...componentesKit.map(
          ({ cantidad, nombre }): Pieza => ({
            stack: [textoPdf(`• ${formatearCantidad(cantidad)}× ${nombre}`, estilo)],
            margin: [8, 1, 0, 0],
          }),
        ),
      ]
    : []

export interface FilaTotal {
  readonly etiqueta: string
  readonly valor: string
  /**
   * Set larger and in the accent colour, below the rule of `bloqueTotales`; `filasDesglose` leaves
   * it unset.
   */
  readonly destacada?: boolean
}

/** In points: the column of descriptions has room for it, beside photos, too. */
const CAJA_IMAGEN: [number, number] = [210, 100]

/**
 * A plain name gives no blocks, which sends `celdaDescripcion` to its plain text.
 */
const bloquesDe = ({ nombreArticulo, nombreArticuloEsHtml }: LineaDocumento) =>
  nombreArticuloEsHtml ? bloquesDesdeHtml(nombreArticulo) : []

/** The pictures that somebody put into the descriptions. */
export const imagenesDePartidas = (items: readonly LineaDocumento[]): Promise<ImagenesDeTexto> =>
  imagenesDeTexto(items.flatMap(bloquesDe))

/** What was sold, formatted as it was written. */
function celdaDescripcion(linea: LineaDocumento, imagenes: ImagenesDeTexto): Pieza {
  const { tallaVariante, colorVariante } = linea
  const variante = detalleVariante(tallaVariante, colorVariante)
  const bloques = bloquesDe(linea)
  // Formatted text that yields no blocks falls back to the plain name too; `bloquesAPdf` would
  // print "(Sin informe)" for an empty list.
  const descripcion = bloques.length
    ? [
        bloquesAPdf(bloques, { imagenes, cajaImagen: CAJA_IMAGEN }),
        ...(variante ? [textoPdf(variante, { tamano: 7 })] : []),
      ]
    : [textoPdf(nombreLineaConDetalle(linea), { tamano: 8 })]
  return { stack: [...descripcion, ...listaIncluye(linea, { tamano: 7 })] }
}

const ANCHO_FOTO = 56
/**
 * Without a photo, a dash with 18 points above and below makes a box about as tall as the 48
 * points a photo may take.
 */
const foto = (imagen: ImagenPdf | undefined): Pieza =>
  imagen
    ? { image: imagen, fit: [48, 48], alignment: 'center' }
    : caja([{ text: '-', fontSize: 9, color: '#616161', alignment: 'center' }], {
        margen: [0, 18, 0, 18],
        borde: { grosor: 0.4, color: '#BDBDBD' },
      })

interface OpcionesPartidas {
  /**
   * Keyed by the position of the line in `items`, not by article. Even an empty map adds the
   * column, filled with dashes.
   */
  fotos?: ReadonlyMap<number, ImagenPdf>
  imagenes: ImagenesDeTexto
  /**
   * Width of the whole table in points; with photos it must exceed `ANCHO_FOTO`, by which the
   * weight of their column is worked out.
   */
  ancho: number
}

/** What was sold, a row each; a page breaks between rows. `fotos` adds their column. */
export function tablaPartidas(
  documento: Pick<DocumentoVenta, 'items' | 'subtotal' | 'ivaMonto'>,
  { fotos, imagenes, ancho }: OpcionesPartidas,
): Pieza {
  const cifra = (texto: string) => textoPdf(texto, { tamano: 8, alineacion: 'right' })
  const pesos = [0.8, 0.9, fotos ? 3.6 : 4.2, 1.3, 1.3]
  // Solves for the weight that gives the photo column 56 points once it is itself part of the sum.
  // At a width of 556 the others add up to 7.9, so it gets 56 × 7.9 / 500 ≈ 0.885, and 0.885 /
  // 8.785 of 556 is 56 again.
  if (fotos) pesos.splice(1, 0, (ANCHO_FOTO * pesos.reduce((a, b) => a + b, 0)) / (ancho - ANCHO_FOTO))
  // Summed again because the photo column may have joined. The 0.9 in `tamanoSku` repeats the
  // weight of the SKU column, so both must change together; the 9 points taken off make room for
  // the cell's padding and lines.
  const suma = pesos.reduce((a, b) => a + b, 0)
  // A barcode in two pieces is hard to read out; a very long code is better broken than too small.
  const tamanoSku = (sku: string) => Math.max(6.5, tamanoQueCabe([sku], (ancho * 0.9) / suma - 9, 8))
  const celdaCodigo = (linea: LineaDocumento) => {
    // A variant without a code of its own stays blank rather than show the barcode of its article.
    const codigo =
      codigoDeLinea(linea) || (linea.idVariante ? '' : articuloDeLinea(linea)?.codigoBarras) || ''
    return textoPdf(codigo, { tamano: tamanoSku(codigo) })
  }
  // Head, rows and `pesos` must gain this column together, as pdfmake expects a cell for each
  // width.
  const conFoto = (pieza: Pieza) => (fotos ? [pieza] : [])
  const { items } = documento
  const { importes, precios, sinIva } = cifrasVistas(items, documento)
  return {
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: anchosPorPeso(pesos),
      body: [
        [
          celdaEncabezado('CANT.', 'right'),
          ...conFoto(celdaEncabezado('IMG')),
          celdaEncabezado('SKU'),
          celdaEncabezado('DESCRIPCIÓN'),
          celdaEncabezado(sinIva ? 'P. UNITARIO S/IVA' : 'P. UNITARIO', 'right'),
          celdaEncabezado(sinIva ? 'IMPORTE S/IVA' : 'IMPORTE', 'right'),
        ],
        ...items.map((linea, i) => [
          cifra(cantidadPesada(linea.cantidad)),
          ...conFoto(foto(fotos?.get(i))),
          celdaCodigo(linea),
          celdaDescripcion(linea, imagenes),
          cifra(formatearDinero(precios[i] ?? 0)),
          cifra(formatearDinero(importes[i] ?? 0)),
        ]),
      ],
    },
    layout: rejilla({ aire: fila => (fila === 0 ? 5 : 4) }),
  }
}

/** How a document comes to its total. */
export const filasDesglose = (documento: DocumentoVenta): FilaTotal[] =>
  desgloseDocumento(documento).map(([etiqueta, monto]) => ({
    etiqueta: etiqueta.startsWith('IVA') ? etiqueta : etiqueta.toUpperCase(),
    valor: formatearDinero(monto),
  }))

/** `debajo`: how much of the total was paid before, and what was left of it. */
export function bloqueTotales(filas: readonly FilaTotal[], debajo: readonly FilaTotal[] = []): Pieza {
  const { principal, acento } = colores()
  const fila = ({ etiqueta, valor, destacada }: FilaTotal): Pieza => ({
    margin: destacada ? 8 : [8, 3],
    columns: [
      {
        text: etiqueta,
        width: '*',
        fontSize: destacada ? 11 : 8.5,
        bold: destacada,
        color: destacada ? acento : PIZARRA,
        margin: destacada ? [0, 1.5, 0, 0] : 0,
      },
      {
        text: valor,
        width: 'auto',
        fontSize: destacada ? 13 : 8.5,
        bold: true,
        color: destacada ? acento : principal,
      },
    ],
  })
  // Highlighted rows sink below the rule wherever they stand in `filas`, while `debajo` keeps its
  // order and comes last.
  return {
    stack: [
      ...filas.filter(f => !f.destacada).map(fila),
      regla(1, acento),
      ...filas.filter(f => f.destacada).map(fila),
      ...debajo.map(fila),
    ],
  }
}
