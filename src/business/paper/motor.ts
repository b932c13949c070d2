import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import { unaVez } from '#platform/unaVez'
import { copiarPieza, FUENTE_RESPALDO } from './caracteres'

/**
 * A part of a page, as pdfmake's documents describe it: a text, `{ stack }`, `{ columns }`, `{ table }`, `{ image }` …
 * Sizes are points. `bloques.ts` has the usual ones.
 */
export type Pieza = Content

export interface Hoja {
  readonly ancho: number
  readonly alto: number
  /** Left, top, right, bottom. */
  readonly margenes: readonly [number, number, number, number]
}

/** Stands on every page, told which one it is on. A first page without a header has that much more room. */
export type Franja = (pagina: number, paginas: number) => Pieza | undefined

export interface OpcionesPdf {
  /** Every letter bold: thermal printers draw thin ones too pale. */
  negritas?: boolean
  titulo?: string
  autor?: string
  /** Across every page, pale: "PREVIA". */
  marcaAgua?: string
}

/** Letters stand in the middle of their line, so that boxes around them look even. */
const INTERLINEA = { lineHeight: 1.15, lineHeightMode: 'css' }

export const CARTA = { ancho: 612, alto: 792 } as const

/** Half a centimetre at each side: what every printer can reach. */
const MARGEN = 14.173
export const HOJA_CARTA = { ...CARTA, margenes: [MARGEN, MARGEN, MARGEN, MARGEN] } as const
export const ANCHO_UTIL = CARTA.ancho - 2 * MARGEN

/** An old module comes as a whole, or as its default. */
const contenido = <T>(modulo: T): T => (modulo as { default?: T }).default ?? modulo

const cargarMotor = unaVez(async () => {
  const [pdfmake, helvetica] = await Promise.all([
    import('pdfmake/build/pdfmake').then(contenido),
    import('pdfmake/build/standard-fonts/Helvetica').then(contenido),
  ])
  const { bold, bolditalics } = helvetica.fonts.Helvetica!
  pdfmake.addFontContainer(helvetica)
  pdfmake.addFonts({
    Negritas: { normal: bold, bold, italics: bolditalics, bolditalics },
    // Until the real one is needed.
    [FUENTE_RESPALDO]: helvetica.fonts.Helvetica!,
  })
  // Pictures come as bytes: nothing in a document may make it fetch an address.
  pdfmake.setUrlAccessPolicy(() => false)
  return pdfmake
})

/** Large, and seldom needed. */
const cargarRespaldo = unaVez(async () => {
  const roboto = contenido(await import('pdfmake/build/fonts/Roboto'))
  ;(await cargarMotor()).addFontContainer(roboto)
})

/** Fetches the engine ahead of the first document. */
export const prepararMotorPdf = async (): Promise<void> => void (await cargarMotor())

async function crear(
  definicion: Pick<TDocumentDefinitions, 'pageSize' | 'pageMargins' | 'header' | 'footer'>,
  cuerpo: Pieza,
  { negritas, titulo, autor, marcaAgua }: OpcionesPdf,
): Promise<Uint8Array> {
  const pdfmake = await cargarMotor()
  let faltan = false
  const content = copiarPieza(cuerpo, () => {
    faltan = true
  })
  // Without that font the document prints all the same, save for those characters.
  if (faltan) await cargarRespaldo().catch(() => {})
  const pdf = pdfmake.createPdf({
    ...definicion,
    content,
    defaultStyle: { font: negritas ? 'Negritas' : 'Helvetica', fontSize: 12, ...INTERLINEA },
    ...(marcaAgua && {
      watermark: { text: marcaAgua, color: '#3D4F63', opacity: 0.12, bold: true, angle: -32 },
    }),
    info: { title: titulo, author: autor, creator: 'Tiendora', producer: 'Tiendora' },
  })
  return new Uint8Array(await pdf.getBuffer())
}

/** A single page, as long as what stands on it. */
export const paginaUnica = (
  { ancho, margenes }: Omit<Hoja, 'alto'>,
  cuerpo: readonly Pieza[],
  opciones: OpcionesPdf = {},
): Promise<Uint8Array> =>
  crear({ pageSize: { width: ancho, height: 'auto' }, pageMargins: [...margenes] }, [...cuerpo], opciones)

/** How high a piece is when it may be so wide. */
async function medirAlto(pieza: Pieza | undefined, ancho: number, opciones: OpcionesPdf): Promise<number> {
  if (!pieza) return 0
  // Room at its end only counts when something follows.
  const fin: Pieza = { canvas: [{ type: 'rect', x: 0, y: 0, w: 1, h: 0 }] }
  const pdf = await paginaUnica({ ancho, margenes: [0, 0, 0, 0] }, [pieza, fin], opciones)
  const medidas = /MediaBox \[0 0 [\d.]+ ([\d.]+)\]/.exec(new TextDecoder('latin1').decode(pdf))
  return Number(medidas?.[1] ?? 0)
}

/** What is left of a page below these pieces; less than nothing where they need another one. */
export async function altoLibre(
  { ancho, alto, margenes }: Hoja,
  { pie, cuerpo }: { pie?: Franja; cuerpo: readonly Pieza[] },
): Promise<number> {
  const [izquierda, arriba, derecha, abajo] = margenes
  const medir = (pieza: Pieza | undefined) => medirAlto(pieza, ancho - izquierda - derecha, {})
  const altos = await Promise.all([medir({ stack: [...cuerpo] }), medir(pie?.(1, 2))])
  return altos.reduce((queda, suyo) => queda - suyo, alto - arriba - abajo)
}

/** Pages that follow each other as their content needs them. */
export async function documento(
  { ancho, alto, margenes }: Hoja,
  { encabezado, pie, cuerpo }: { encabezado?: Franja; pie?: Franja; cuerpo: readonly Pieza[] },
  opciones: OpcionesPdf = {},
): Promise<Uint8Array> {
  const [izquierda, arriba, derecha, abajo] = margenes
  const medir = (pieza: Pieza | undefined) => medirAlto(pieza, ancho - izquierda - derecha, opciones)
  const [altoPrimera, altoEncabezado, altoPie] = await Promise.all([
    medir(encabezado?.(1, 2)),
    medir(encabezado?.(2, 2)),
    medir(pie?.(1, 2)),
  ])
  const franja = (de: Franja | undefined, margin: [number, number, number, number]) =>
    de &&
    ((pagina: number, paginas: number): Pieza => {
      const pieza = de(pagina, paginas)
      return pieza ? { margin, stack: [copiarPieza(pieza, () => {})] } : ''
    })
  return crear(
    {
      pageSize: { width: ancho, height: alto },
      pageMargins: [izquierda, arriba + altoEncabezado, derecha, abajo + altoPie],
      header: franja(encabezado, [izquierda, arriba, derecha, 0]),
      footer: franja(pie, [izquierda, 0, derecha, 0]),
    },
    [{ stack: [], margin: [0, altoPrimera - altoEncabezado, 0, 0] }, ...cuerpo],
    opciones,
  )
}
