/*
 * Builds the pieces that the PDF documents are put together from, as plain pdfmake content: boxes,
 * rules, text, tables, headings, totals, signatures and page strips. The small helpers carry the
 * larger ones: nearly every coloured bar or frame is a caja, and most text goes through textoPdf.
 * Nothing is drawn here and no state is kept; brand colours are asked for through colores as a
 * block is built. Pictures must be at hand beforehand, since no function here loads one.
 */
import type { Alignment, CustomTableLayout } from 'pdfmake/interfaces'
import { detalleVariante } from '#features/catalogue/VarianteProducto'
import type { DocumentoVenta } from '#features/sales/DocumentoVenta'
import type { LineaDocumento } from '#features/sales/LineaDocumento'
import { importesDeLineas } from '#features/sales/totales'
import { formatearDinero } from '#ui/textos/formato'
import { nombreLineaConDetalle } from '../textos'
import { colorPdf, type DatosEmpresaDocumento, paletaDocumento } from './base'
import { type BloqueHtmlPdf, bloquesDesdeHtml } from './html'
import type { ImagenPdf } from './imagenes'
import { tamanoQueCabe } from './medidas'
import type { Franja, Pieza } from './motor'

/** Greys that all documents share. */
export const PIZARRA = '#3D4F63'
export const LINEA = '#D5DCE5'
const CEBRA = '#F3F5F8'

/**
 * The same order as pdfmake's four-part margins, so one can be passed on as the other.
 */
type Lados = readonly [izquierda: number, arriba: number, derecha: number, abajo: number]

/**
 * Called by each block instead of being kept in a constant, so that a block takes the palette in
 * force when it is built.
 */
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

/** Room between two pieces. */
export const espacio = (alto: number): Pieza => ({ stack: [], margin: [0, alto, 0, 0] })

interface OpcionesCaja {
  /** Between border and content. */
  margen?: Lados
  fondo?: string
  /**
   * `lados` goes left, top, right, bottom; when it is left out, all four sides are drawn.
   */
  borde?: { grosor: number; color: string; lados?: readonly [boolean, boolean, boolean, boolean] }
}

const SIN_MARGEN: Lados = [0, 0, 0, 0]

/** A box as wide as its surroundings. */
export function caja(
  contenido: readonly Pieza[],
  { margen = SIN_MARGEN, fondo, borde }: OpcionesCaja,
): Pieza {
  const [izquierda, arriba, derecha, abajo] = borde?.lados ?? [true, true, true, true]
  // Without a border, or on a side switched off, the line gets width 0, which also takes up no
  // room.
  const grosor = (visible: boolean) => (borde && visible ? borde.grosor : 0)
  return {
    table: { widths: ['*'], body: [[{ stack: [...contenido], fillColor: fondo }]] },
    layout: {
      // The table has a single cell, so it has just two lines each way: index 0 is the top or left
      // one, index 1 the bottom or right one.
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
  // Weights 1 and 3 give 25% and 75%. Their sum must not be 0, or the widths come out as NaN%.
  const suma = pesos.reduce((a, b) => a + b, 0)
  return pesos.map(peso => `${(peso * 100) / suma}%`)
}

interface EstiloTexto {
  /**
   * Used by textoPdf only: a block of formatted text brings its own alignment.
   */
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

/**
 * Sizes for heading levels 1 to 3; a deeper level falls back to 9.5 in dibujarBloque.
 */
const TAMANO_TITULO = [12, 11, 10]

/** The paragraph of one block of formatted text. */
function textoEnriquecido(
  bloque: Exclude<BloqueHtmlPdf, { tipo: 'imagen' }>,
  { color = PIZARRA, tamano = 8.5, negrita = false }: EstiloTexto = {},
): Pieza {
  // The block's colour and size hold for the whole paragraph, but a fragment with its own colour
  // overrides it. Bold works the other way: a bold block makes each fragment bold. Underline and
  // strike-through can apply together, hence a list.
  return {
    alignment: bloque.alineacion,
    fontSize: tamano,
    color,
    text: bloque.fragmentos.map(fragmento => ({
      text: fragmento.texto.replace(/\r\n?/g, '\n'),
      bold: negrita || fragmento.negrita,
      italics: fragmento.cursiva,
      ...(fragmento.color && { color: fragmento.color }),
      decoration: [
        ...(fragmento.subrayado ? (['underline'] as const) : []),
        ...(fragmento.tachado ? (['lineThrough'] as const) : []),
      ],
    })),
  }
}

function dibujarBloque(bloque: BloqueHtmlPdf, imagenes: ReadonlyMap<string, ImagenPdf>): Pieza {
  if (bloque.tipo === 'imagen') {
    // The map is keyed by the `src` just as it stands in the text. A picture that isn't in it
    // leaves a word in its place, so the reader sees that something was there.
    const imagen = imagenes.get(bloque.src)
    return imagen ? { image: imagen, fit: [520, 150], alignment: 'center' } : textoPdf('[Imagen]')
  }
  if (bloque.tipo === 'titulo')
    return textoEnriquecido(bloque, {
      color: colores().principal,
      tamano: TAMANO_TITULO[bloque.nivel - 1] ?? 9.5,
      negrita: true,
    })
  // A paragraph of nothing but blanks becomes a fixed gap of 6, which keeps the empty lines
  // someone typed.
  if (bloque.tipo === 'parrafo')
    return bloque.fragmentos.some(f => f.texto.trim()) ? textoEnriquecido(bloque) : espacio(6)
  // What is left is a list item, numbered if it has a number. The mark has a column of its own, so
  // that wrapped lines align with the text and not with the bullet.
  const marca = bloque.numero === undefined ? '•' : `${bloque.numero}.`
  return {
    columns: [{ ...(textoPdf(marca) as object), width: 14 } as Pieza, textoEnriquecido(bloque)],
  }
}

/** Formatted text, with the pictures that could be had. */
const bloquesAPdf = (
  bloques: readonly BloqueHtmlPdf[],
  imagenes: ReadonlyMap<string, ImagenPdf> = new Map(),
): Pieza =>
  bloques.length === 0
    ? textoPdf('(Sin informe)')
    : {
        stack: bloques.map((bloque, i) => ({
          stack: [dibujarBloque(bloque, imagenes)],
          margin: [bloque.sangria * 10, i ? 4 : 0, 0, 0],
        })),
      }

/** What a kit consists of. */
export const listaIncluye = ({ componentesKit }: LineaDocumento, estilo: EstiloTexto): Pieza[] =>
  componentesKit?.length
    ? [
        { stack: [textoPdf('Incluye:', { ...estilo, negrita: true })], margin: [0, 2, 0, 0] },
        ...componentesKit.map(
          ({ cantidad, nombre }): Pieza => ({
            stack: [textoPdf(`• ${cantidad}× ${nombre}`, estilo)],
            margin: [8, 1, 0, 0],
          }),
        ),
      ]
    : []

interface CampoEncabezado {
  readonly etiqueta: string
  readonly valor: string
}

export interface FilaTotal {
  readonly etiqueta: string
  readonly valor: string
  /**
   * Set below the rule by bloqueTotales, larger and in the accent colour.
   */
  readonly destacada?: boolean
}

interface DatosEncabezado {
  empresa: DatosEmpresaDocumento
  folio: string
  campos: readonly CampoEncabezado[]
  logo?: ImagenPdf
  titulo?: string
}

/**
 * Shared by the right-hand column, the accent strip under its bar and the measuring of the folio;
 * they must stay equal for the strip to end where the bar does.
 */
const ANCHO_FOLIO = 216

/** Who hands it out, and which paper it is. */
export function encabezadoDocumento({ empresa, folio, campos, logo, titulo = '' }: DatosEncabezado): Pieza {
  const { principal, acento } = colores()
  // Missing parts are filtered out before joining, so a lone phone or e-mail has no stray
  // separator.
  const contacto = [empresa.telefono && `Tel. ${empresa.telefono}`, empresa.email]
    .filter(Boolean)
    .join('  ·  ')
  const datos: Pieza[] = [
    {
      text: empresa.nombre.toUpperCase(),
      fontSize: 13,
      bold: true,
      color: principal,
      characterSpacing: 0.2,
    },
    { canvas: [{ type: 'rect', x: 0, y: 0, w: 32, h: 2, color: acento }], margin: [0, 2, 0, 3] },
    ...(empresa.rfc ? [textoPdf(`RFC: ${empresa.rfc}`, { tamano: 8, negrita: true, color: principal })] : []),
    ...[empresa.direccion, contacto, empresa.web].filter(Boolean).map(t => textoPdf(t, { tamano: 7 })),
  ]
  const blanco = { color: 'white', bold: true, noWrap: true }
  const nombre = titulo.trim().toUpperCase()
  // Folio and title stand in one row, so they are measured as one string and get the same size.
  // The width is less than ANCHO_FOLIO because the margins, the gap and the word FOLIO take their
  // share of the row.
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
  // The company gets whatever the fixed folio column leaves. Without a logo its column is left out
  // altogether, and the company's data move to the left edge.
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
  // One colour for both the title bar and the name, so that two parties side by side can be told
  // apart.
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

/** What was sold, formatted as it was written. */
function celdaDescripcion(linea: LineaDocumento): Pieza {
  const { nombreArticulo, nombreArticuloEsHtml, tallaVariante, colorVariante } = linea
  const variante = detalleVariante(tallaVariante, colorVariante)
  // Markup that yields no blocks counts as a plain name, so the cell doesn't end up saying '(Sin
  // informe)'.
  const bloques = nombreArticuloEsHtml ? bloquesDesdeHtml(nombreArticulo) : []
  // A formatted name gets the variant as a smaller line below it. No pictures are passed to
  // bloquesAPdf, so one inside a name shows as '[Imagen]'.
  const descripcion = bloques.length
    ? [bloquesAPdf(bloques), ...(variante ? [textoPdf(variante, { tamano: 7 })] : [])]
    : [textoPdf(nombreLineaConDetalle(linea), { tamano: 8 })]
  return { stack: [...descripcion, ...listaIncluye(linea, { tamano: 7 })] }
}

/**
 * The cell's padding of 4 on either side leaves 48 for the picture, which is what `fit` allows
 * below.
 */
const ANCHO_FOTO = 56
/**
 * The dash gets 18 above and below it, so that a row without a photo is about as tall as one with
 * it.
 */
const foto = (imagen: ImagenPdf | undefined): Pieza =>
  imagen
    ? { image: imagen, fit: [48, 48], alignment: 'center' }
    : {
        stack: [{ text: '-', fontSize: 9, color: '#616161', alignment: 'center' }],
        margin: [0, 18, 0, 18],
      }

/** What was sold, a row each; a page breaks between rows. `fotos` adds their column. */
export function tablaPartidas(
  { items }: Pick<DocumentoVenta, 'items'>,
  { fotos, ancho }: { fotos?: ReadonlyMap<number, ImagenPdf>; ancho: number },
): Pieza {
  const { acento } = colores()
  const cifra = (texto: string) => textoPdf(texto, { tamano: 8, alineacion: 'right' })
  const pesos = [0.8, 0.9, fotos ? 3.6 : 4.2, 1.3, 1.3]
  // The other widths are weights, so the fixed photo width has to be turned into one: w / (sum +
  // w) must equal ANCHO_FOTO / ancho. With a sum of 7.9 and an `ancho` of 560, w is 56 × 7.9 /
  // 504, about 0.88, which is 10% of the new sum, or 56. `ancho` must be larger than ANCHO_FOTO.
  // Index 1 puts it after the quantity, as in the head and rows below.
  if (fotos) pesos.splice(1, 0, (ANCHO_FOTO * pesos.reduce((a, b) => a + b, 0)) / (ancho - ANCHO_FOTO))
  // Gives a list to spread, empty without photos, so that head, rows and widths agree on the
  // number of columns.
  const conFoto = (pieza: Pieza) => (fotos ? [pieza] : [])
  const separacion: CustomTableLayout = {
    hLineWidth: () => 0.5,
    vLineWidth: () => 0.5,
    hLineColor: () => LINEA,
    vLineColor: () => LINEA,
    paddingLeft: () => 4,
    paddingRight: () => 4,
    paddingTop: i => (i === 0 ? 5 : 4),
    paddingBottom: i => (i === 0 ? 5 : 4),
    // Row 0 is the head; of those below it, 2, 4, 6 and so on are shaded and the odd ones stay
    // blank.
    fillColor: i => (i === 0 ? acento : i % 2 ? null : CEBRA),
  }
  // Worked out for all lines together and matched by position, as the photos are: the rows must
  // keep the order of `items`.
  const importes = importesDeLineas(items)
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
          celdaEncabezado('P. UNITARIO', 'right'),
          celdaEncabezado('IMPORTE', 'right'),
        ],
        ...items.map((linea, i) => [
          cifra(String(Math.round(linea.cantidad))),
          ...conFoto(foto(fotos?.get(i))),
          textoPdf(linea.sku, { tamano: 8 }),
          celdaDescripcion(linea),
          cifra(formatearDinero(linea.precioUnitario)),
          cifra(formatearDinero(importes[i] ?? 0)),
        ]),
      ],
    },
    layout: separacion,
  }
}

/**
 * Highlighted rows go below the rule wherever they stand in `filas`; within each group the given
 * order holds. The rule is drawn even if one of the groups is empty.
 */
export function bloqueTotales(filas: readonly FilaTotal[]): Pieza {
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
  return {
    stack: [
      ...filas.filter(f => !f.destacada).map(fila),
      regla(1, acento),
      ...filas.filter(f => f.destacada).map(fila),
    ],
  }
}

/** On every page but the first, which has its own head. */
export const franjaEncabezadoPagina =
  (texto: string): Franja =>
  pagina => {
    // No piece at all, so the first page doesn't get a second heading above its own.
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
 * Unlike the heading strip, this one is on the first page too. It needs the total number of pages
 * as well, for "Página 2 de 5".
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

/**
 * The weight is relative to those of the other columns, as anchosPorPeso takes it; without an
 * alignment the column is set left.
 */
type ColumnaPdf = readonly [titulo: string, peso: number, alineacion?: Alignment]

/** Rows of text under a coloured head, every second one shaded. */
export function tablaPdf(columnas: readonly ColumnaPdf[], filas: readonly (readonly string[])[]): Pieza {
  const { acento } = colores()
  // Cells are matched to columns by position, so each row needs as many texts as there are
  // columns, with '' for an empty one.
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
    layout: {
      // No paddings are given here, unlike in tablaPartidas, so pdfmake's defaults apply.
      hLineWidth: () => 0.5,
      vLineWidth: () => 0.5,
      hLineColor: () => LINEA,
      vLineColor: () => LINEA,
      fillColor: i => (i === 0 ? acento : i % 2 ? null : CEBRA),
    },
  }
}

/** A panel under a title bar. */
export function seccionPdf(titulo: string, contenido: readonly Pieza[], { acento = false } = {}): Pieza {
  // Colours the title bar only; the frame is grey either way. That frame has no top line, as the
  // bar already closes it there.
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

interface DatosFirma {
  etiqueta: string
  nombre: string
  /** A second, smaller line, as for a licence. */
  detalle?: string
  /**
   * Without it an empty framed box is drawn to sign in.
   */
  firma?: ImagenPdf
  alDerecha?: boolean
}

/** Room for a signature, or the signature itself, over the name of who signs. */
export function bloqueFirmaAutorizada({
  etiqueta,
  nombre,
  detalle,
  firma,
  alDerecha = false,
}: DatosFirma): Pieza {
  const { principal } = colores()
  const alignment = alDerecha ? 'right' : 'left'
  // Column, signature and empty box share this width, so the line over the name is as long as what
  // stands above it.
  const ancho = 100
  // From top to bottom: the label, the signature or its empty box, then the name under a line that
  // is the top border of its caja. A missing name is replaced by a space, so that its row keeps
  // its height and there is room to write one by hand.
  const bloque = {
    width: ancho,
    stack: [
      { text: etiqueta, fontSize: 7, bold: true, color: PIZARRA, alignment, margin: [0, 0, 0, 1] },
      firma
        ? { image: firma, fit: [ancho, 36], alignment: 'center' }
        : {
            canvas: [{ type: 'rect', x: 0, y: 0, w: ancho, h: 28, lineWidth: 0.5, lineColor: LINEA }],
            margin: [0, 0, 0, 1],
          },
      caja(
        [
          { text: nombre || ' ', fontSize: nombre ? 7 : 8, bold: true, color: principal, alignment },
          ...(detalle ? [{ text: detalle, fontSize: 6, color: PIZARRA, alignment } as Pieza] : []),
        ],
        {
          margen: [0, 1, 0, 0],
          borde: { grosor: 0.8, color: principal, lados: [false, true, false, false] },
        },
      ),
    ] satisfies Pieza[],
  }
  // The empty column takes all the remaining width and so pushes the block to its side of the
  // page.
  return { columns: alDerecha ? [{ text: '', width: '*' }, bloque] : [bloque, { text: '', width: '*' }] }
}
