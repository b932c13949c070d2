import type { PDFDocumentProxy, PDFPageProxy, PDFWorker } from 'pdfjs-dist'
import { deBase64 } from '#data/secure/base64'
import { unaVez } from '#platform/unaVez'

type Pdfjs = typeof import('pdfjs-dist')

/** Letters as wide as Helvetica's, which documents name and machines often lack. */
const letras = import.meta.glob<string>('/node_modules/pdfjs-dist/standard_fonts/LiberationSans-*.ttf', {
  query: '?inline',
  import: 'default',
})

class LetrasPropias {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const cargar = letras[`/node_modules/pdfjs-dist/standard_fonts/${filename}`]
    if (!cargar) throw new Error(`No font ${filename}`)
    return deBase64((await cargar()).split(',')[1]!)!
  }
}

interface Lector {
  pdfjs: Pdfjs
  /** One for all documents: starting it takes longer than most of them. */
  worker: PDFWorker
}

/** The old form of the code also runs on the browsers of older machines. */
const cargarLector = unaVez(async (): Promise<Lector> => {
  const pdfjs = (await import('pdfjs-dist/legacy/build/pdf.mjs')) as Pdfjs
  if (typeof Worker !== 'undefined')
    pdfjs.GlobalWorkerOptions.workerSrc = (
      await import('pdfjs-dist/legacy/build/pdf.worker.min.mjs?url')
    ).default
  return { pdfjs, worker: new pdfjs.PDFWorker() }
})

/** Starts the reader ahead of its first document. */
export const prepararLectorPdf = async (): Promise<void> => void (await cargarLector())

export interface PdfAbierto {
  readonly pdf: PDFDocumentProxy
  cerrar(): void
}

export async function abrirPdf(bytes: Uint8Array): Promise<PdfAbierto> {
  const { pdfjs, worker } = await cargarLector()
  const tarea = pdfjs.getDocument({
    worker,
    // The reader keeps what it is given.
    data: new Uint8Array(bytes),
    useSystemFonts: false,
    standardFontDataUrl: '/',
    StandardFontDataFactory: LetrasPropias,
    verbosity: 0,
  })
  const cerrar = () => void tarea.destroy()
  try {
    return { pdf: await tarea.promise, cerrar }
  } catch (error) {
    cerrar()
    throw error
  }
}

/** Their pages one after the other, as one document. */
export async function unirPdfs([primero, ...otros]: readonly Uint8Array[]): Promise<Uint8Array> {
  if (!primero || !otros.length) return primero ?? new Uint8Array()
  const { pdf, cerrar } = await abrirPdf(primero)
  try {
    return await pdf.extractPages([{ document: null }, ...otros.map(document => ({ document }))])
  } finally {
    cerrar()
  }
}

/** What a page says, line by line from the top; what stands apart on a line is parted by two blanks. */
export async function textoDePagina(pagina: PDFPageProxy): Promise<string> {
  const { items } = await pagina.getTextContent()
  const trozos = items.flatMap(item => {
    if (!('str' in item) || !item.str.trim()) return []
    const [x = 0, y = 0] = item.transform.slice(4)
    return { texto: item.str.trim(), x, y, fin: x + item.width, letra: item.height }
  })
  trozos.sort((a, b) => (Math.abs(a.y - b.y) > 2 ? b.y - a.y : a.x - b.x))
  return trozos
    .map(({ texto, x, y, letra }, i) => {
      const anterior = trozos[i - 1]
      if (!anterior) return texto
      if (Math.abs(anterior.y - y) > 2) return `\n${texto}`
      const hueco = (x - anterior.fin) / letra
      return (hueco > 0.6 ? '  ' : hueco > 0.2 ? ' ' : '') + texto
    })
    .join('')
}

interface PaginaDibujada {
  readonly ancho: number
  readonly alto: number
  /** Red, green, blue and alpha of each point. */
  readonly rgba: Uint8ClampedArray
}

interface FabricaLienzos {
  create(ancho: number, alto: number): { canvas: HTMLCanvasElement; context: CanvasRenderingContext2D }
  destroy(lienzo: unknown): void
}

/** Each page as a picture so many points wide. */
export async function dibujarPaginas(
  bytes: Uint8Array,
  { ancho, paginas = Number.POSITIVE_INFINITY }: { ancho: number; paginas?: number },
): Promise<PaginaDibujada[]> {
  const { pdf, cerrar } = await abrirPdf(bytes)
  try {
    const fabrica = pdf.canvasFactory as FabricaLienzos
    const dibujadas: PaginaDibujada[] = []
    for (let numero = 1; numero <= Math.min(paginas, pdf.numPages); numero++) {
      const pagina = await pdf.getPage(numero)
      const viewport = pagina.getViewport({ scale: ancho / pagina.getViewport({ scale: 1 }).width })
      const alto = Math.ceil(viewport.height)
      const lienzo = fabrica.create(ancho, alto)
      // For paper: on screen it would wait for the window to be in sight.
      const intent = 'print'
      await pagina.render({ canvas: lienzo.canvas, canvasContext: lienzo.context, viewport, intent }).promise
      dibujadas.push({ ancho, alto, rgba: lienzo.context.getImageData(0, 0, ancho, alto).data })
      fabrica.destroy(lienzo)
    }
    return dibujadas
  } finally {
    cerrar()
  }
}
