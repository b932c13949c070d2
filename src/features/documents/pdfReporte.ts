/*
 * Turns a report into a letter-size PDF in two steps. datosReporte gathers everything from the
 * shop, pictures included, into one plain object; dibujarReporte then draws from that object
 * alone. The split lets the second step run in another thread, or several times for the parts of a
 * long report. Column weights decide both the widths of a table and how far the text in its cells
 * has to shrink.
 */
import type { DocumentoReporte } from '#business/document/DocumentoReporte'
import { type DatosEmpresaDocumento, datosEmpresaDocumento, logoNegocioPdf } from '#business/paper/base'
import { type ImagenPdf, imagenPdf } from '#business/paper/imagenes'
import { tamanoQueCabe } from '#business/paper/medidas'
import { CARTA, documento, type Pieza } from '#business/paper/motor'
import { anchosPorPeso, caja, centrado, espacio, renglon } from '#business/paper/piezas'
import { leerTexto } from '#data/database/valores'
import { alineacionColumna, type SeccionReporte, textoCelda } from '#ui/lists/celdas'
import { fechaCorta } from '#ui/text/formato'

const HOJA = { ...CARTA, margenes: [18, 18, 18, 18] } as const
/**
 * The sheet less its left and right margins, 2 × 18; it must change along with HOJA.
 */
const ANCHO_TABLA = CARTA.ancho - 36
const GRIS = '#424242'
const REJILLA = '#757575'
const CELESTE = '#E3F2FD'
/** The side of a picture in a table, in points. */
const FOTO = 48
/**
 * Limits how many pictures are requested at the same time.
 */
const FOTOS_POR_VEZ = 8

/** All that a report is drawn from: it may be drawn where nothing of the shop is known. */
export interface DatosReporte {
  /**
   * Whatever is added to this type must survive being posted to a worker: data, no functions.
   */
  readonly reporte: DocumentoReporte
  readonly empresa: DatosEmpresaDocumento
  readonly logo: ImagenPdf | undefined
  /** Where it goes on after others: so many pages stand before it, and nobody knows yet how many follow. */
  readonly paginasAntes?: number
}

/** Who, what and when, on every page. */
function encabezado({ reporte: { titulo, subtitulo = '' }, empresa, logo }: DatosReporte): Pieza {
  const { nombre, direccion, telefono, email, web } = empresa
  // Blank details are dropped, so they leave no empty line under the name.
  const datos = [
    direccion,
    telefono && `Tel: ${telefono}`,
    email && `email: ${email}`,
    web && `web: ${web}`,
  ].filter(Boolean)
  const hoy = fechaCorta(new Date())
  return {
    table: {
      widths: anchosPorPeso([4.2, 1.5, 1.3]),
      body: [
        [
          {
            columns: [
              ...(logo ? [{ image: logo, fit: [72, 72] as [number, number], width: 72 }] : []),
              {
                stack: [
                  ...(nombre ? [{ text: nombre, fontSize: 14, bold: true }] : []),
                  ...datos.map(text => ({ text, fontSize: 10 })),
                ],
                width: '*',
              },
            ],
            columnGap: 10,
          },
          { stack: [centrado(titulo, 10, true), espacio(4), centrado(subtitulo, 11, true)] },
          { stack: [centrado('FECHA', 10, true), espacio(4), centrado(hoy, 11, true)] },
        ],
      ],
    },
    layout: {
      hLineWidth: () => 0.8,
      vLineWidth: () => 0.8,
      paddingLeft: () => 6,
      paddingRight: () => 6,
      paddingTop: () => 6,
      paddingBottom: () => 6,
    },
    margin: [0, 0, 0, 6],
  }
}

/**
 * Takes the page text ready made, as only the caller knows whether a total can be given.
 */
const pie = (pagina: string): Pieza => ({
  stack: [
    caja(
      [
        renglon(`Fecha de elaboración: ${fechaCorta(new Date())}`, `Página ${pagina}`, {
          fontSize: 8,
          color: GRIS,
        }),
      ],
      {
        margen: [0, 6, 0, 0],
        borde: { grosor: 0.6, color: REJILLA, lados: [false, true, false, false] },
      },
    ),
  ],
  margin: [0, 6, 0, 0],
})

/** Half a code or half an amount is soon taken for another one: what has no blank gets smaller before it breaks. */
const tamanoEntero = (texto: string, ancho: number, tamano: number): number =>
  texto.length * tamano * 0.7 < ancho || /\s/.test(texto)
    ? tamano
    : Math.max(5.5, tamanoQueCabe([texto], ancho, tamano))

/**
 * The section's own title prints even if it has no rows; the text in vacio then takes the place of
 * the table.
 */
function seccion(
  { titulo, columnas, filas, totales, vacio = 'Sin registros con estos filtros.' }: SeccionReporte,
  fontSize: number,
): Pieza[] {
  const cabeza: Pieza[] = titulo ? [{ text: titulo, fontSize: 10, bold: true, margin: [0, 6, 0, 4] }] : []
  if (filas.length === 0) return [...cabeza, { text: vacio, fontSize: 9, color: '#616161', margin: [0, 8] }]
  const suma = columnas.reduce((total, { ancho }) => total + ancho, 0)
  // Builds data rows and the totals row alike, so a total is formatted and aligned like the column
  // above it.
  const fila = (valores: Readonly<Record<string, unknown>>, bold: boolean, fillColor?: string) =>
    columnas.map(({ clave, formato, ancho }) => {
      // The value is by now the picture itself, put there by conFotos. Where there is none, the
      // cell falls through to a dash.
      if (formato === 'foto' && valores[clave])
        return { image: String(valores[clave]), fit: [FOTO, FOTO] as [number, number], fillColor }
      const text = formato === 'foto' ? '-' : textoCelda(valores[clave], formato)
      // The 7 taken off covers 3 points of padding on each side and the line. In a table 576 wide,
      // a weight of 1 in 10 leaves 50.6 points; thirteen digits at size 8 are rated 13 × 8 × 0.7 =
      // 72.8, so the text is measured and shrunk, though not below 5.5.
      return {
        text,
        fontSize: tamanoEntero(text, (ANCHO_TABLA * ancho) / suma - 7, fontSize),
        alignment: alineacionColumna(formato),
        bold,
        fillColor,
      }
    })
  const body = [
    columnas.map(({ etiqueta, formato }) => ({
      text: etiqueta.toUpperCase(),
      alignment: alineacionColumna(formato),
      bold: true,
      color: '#1565C0',
      fillColor: CELESTE,
    })),
    ...filas.map((valores, i) => {
      // Only a true boolean counts; a text or a 1 in this field doesn't highlight the row.
      const resaltada = valores._resaltar === true
      // The highlight goes before the stripes, which fall on every second row, starting with the
      // second.
      return fila(valores, resaltada, resaltada ? '#EEEEEE' : i % 2 ? '#FAFAFA' : undefined)
    }),
    ...(totales ? [fila(totales, true, CELESTE)] : []),
  ]
  // A single column to be filled in by hand fixes the height of all the rows at 11; the heading,
  // row 0, stays automatic.
  const aMano = columnas.some(({ formato }) => formato === 'enBlanco')
  return [
    ...cabeza,
    {
      fontSize,
      table: {
        headerRows: 1,
        dontBreakRows: true,
        widths: anchosPorPeso(columnas.map(({ ancho }) => ancho)),
        // Room to write in.
        heights: aMano ? i => (i ? 11 : 'auto') : undefined,
        body,
      },
      layout: {
        hLineWidth: () => 0.6,
        vLineWidth: () => 0.6,
        hLineColor: () => REJILLA,
        vLineColor: () => REJILLA,
        paddingLeft: () => 3,
        paddingRight: () => 3,
        paddingTop: () => 2.5,
        paddingBottom: () => 2.5,
      },
    },
  ]
}

/**
 * The empty column takes up the spare width and pushes the box to the right edge. Being
 * unbreakable, it moves whole to the next page.
 */
const resumen = (filas: NonNullable<DocumentoReporte['resumen']>): Pieza => ({
  unbreakable: true,
  margin: [0, 10, 0, 0],
  columns: [
    { text: '', width: '*' },
    {
      width: 240,
      stack: [
        caja(
          filas.map(([etiqueta, valor]) => ({
            stack: [renglon(etiqueta, valor, { fontSize: 9 })],
            margin: [0, 1.5],
          })),
          { margen: [6, 6, 6, 6], borde: { grosor: 0.6, color: REJILLA } },
        ),
      ],
    },
  ],
})

/** A report on letter pages. */
export function dibujarReporte(datos: DatosReporte): Promise<Uint8Array> {
  // Zero and undefined differ here: the first part of a long report has 0 pages before it and
  // shows '1', while a report drawn whole shows '1 de 4'. With 70 pages before, page 3 of a part
  // shows '73'.
  const { paginasAntes } = datos
  const { encabezados = [], secciones, resumen: cifras = [], compacto } = datos.reporte
  const cuerpo: Pieza[] = [
    ...(encabezados.length
      ? [{ text: encabezados.join('   ·   '), fontSize: 9, color: GRIS, margin: [0, 0, 0, 6] } as Pieza]
      : []),
    ...secciones.flatMap(una => seccion(una, compacto ? 6.5 : 8)),
    ...(cifras.length ? [resumen(cifras)] : []),
  ]
  return documento(HOJA, {
    encabezado: () => encabezado(datos),
    pie: (pagina, paginas) =>
      pie(paginasAntes === undefined ? `${pagina} de ${paginas}` : String(paginasAntes + pagina)),
    cuerpo,
  })
}

/** Puts the pictures themselves in the place of their addresses; what can't be had is left out. */
async function conFotos(
  reporte: DocumentoReporte,
  alTraer?: (fraccion: number) => void,
): Promise<DocumentoReporte> {
  // Sections are handled one after another and rebuilt, so the report passed in keeps its
  // addresses.
  const secciones: SeccionReporte[] = []
  for (const seccion of reporte.secciones) {
    const columna = seccion.columnas.find(({ formato }) => formato === 'foto')
    // A copy, because splice below changes the list in place.
    const filas = [...seccion.filas]
    // Without a picture column the loop doesn't run at all. Twenty rows go in batches of 8, 8 and
    // 4, each awaited before the next.
    for (let i = 0; columna && i < filas.length; i += FOTOS_POR_VEZ) {
      const suyas = filas.slice(i, i + FOTOS_POR_VEZ)
      // Asks for 96, twice the side at which a picture is printed.
      const fotos = await Promise.all(suyas.map(fila => imagenPdf(leerTexto(fila[columna.clave]), 2 * FOTO)))
      // As many rows go in as come out, so the length and the index stay right for the next batch.
      filas.splice(i, suyas.length, ...suyas.map((fila, j) => ({ ...fila, [columna.clave]: fotos[j] })))
      // Reports where the batch began: 0, 0.4 and 0.8 for twenty rows. It starts again at 0 in
      // each section.
      alTraer?.(i / filas.length)
    }
    secciones.push({ ...seccion, filas })
  }
  return { ...reporte, secciones }
}

/**
 * Has to run where the shop's data is at hand. The optional callback hears of progress with the
 * pictures only, not with the logo or the drawing.
 */
export const datosReporte = async (
  reporte: DocumentoReporte,
  alTraerFotos?: (fraccion: number) => void,
): Promise<DatosReporte> => ({
  reporte: await conFotos(reporte, alTraerFotos),
  empresa: datosEmpresaDocumento(),
  logo: await logoNegocioPdf(),
})

/**
 * Draws in the calling thread and without paginasAntes, so its pages are numbered with their
 * total.
 */
export const pdfReporte = async (reporte: DocumentoReporte): Promise<Uint8Array> =>
  dibujarReporte(await datosReporte(reporte))
