import { type BloqueHtmlPdf, bloquesDesdeHtml } from './html'
import { type ImagenPdf, imagenPdf } from './imagenes'
import type { Pieza } from './motor'
import { colores, type EstiloTexto, espacio, PIZARRA, textoPdf } from './piezas'

const TAMANO_TITULO = [12, 11, 10]
/** In points, as large as a picture gets there. */
const CAJA_IMAGEN: [number, number] = [520, 150]
const LADO_IMAGEN = 900

/** The paragraph of one block of formatted text. */
function textoEnriquecido(
  bloque: Exclude<BloqueHtmlPdf, { tipo: 'imagen' }>,
  { color = PIZARRA, tamano = 8.5, negrita = false }: EstiloTexto = {},
): Pieza {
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

/** Drawn: the letters of a paper have none. */
const casilla = (marcada: boolean): Pieza => ({
  canvas: [
    { type: 'rect', x: 0, y: 1.5, w: 7, h: 7, lineWidth: 0.7, lineColor: PIZARRA },
    ...(marcada
      ? [
          {
            type: 'polyline' as const,
            lineWidth: 1.1,
            lineColor: PIZARRA,
            points: [
              { x: 1.5, y: 5 },
              { x: 3, y: 6.8 },
              { x: 5.7, y: 3 },
            ],
          },
        ]
      : []),
  ],
})

export type ImagenesDeTexto = ReadonlyMap<string, ImagenPdf>

interface OpcionesBloques {
  /** By what the text calls them. */
  imagenes?: ImagenesDeTexto
  /** In points, as large as one of them gets. */
  cajaImagen?: [number, number]
}

function dibujarBloque(
  bloque: BloqueHtmlPdf,
  { imagenes, cajaImagen = CAJA_IMAGEN }: OpcionesBloques,
): Pieza {
  if (bloque.tipo === 'imagen') {
    const imagen = imagenes?.get(bloque.src)
    return imagen ? { image: imagen, fit: cajaImagen, alignment: 'center' } : textoPdf('[Imagen]')
  }
  if (bloque.tipo === 'titulo')
    return textoEnriquecido(bloque, {
      color: colores().principal,
      tamano: TAMANO_TITULO[bloque.nivel - 1] ?? 9.5,
      negrita: true,
    })
  if (bloque.tipo === 'parrafo')
    return bloque.fragmentos.some(f => f.texto.trim()) ? textoEnriquecido(bloque) : espacio(6)
  const { numero, marcado } = bloque
  const marca = marcado === undefined ? textoPdf(numero === undefined ? '•' : `${numero}.`) : casilla(marcado)
  return { columns: [{ ...(marca as object), width: 14 } as Pieza, textoEnriquecido(bloque)] }
}

/** Formatted text, with the pictures that could be had. */
export const bloquesAPdf = (bloques: readonly BloqueHtmlPdf[], opciones: OpcionesBloques = {}): Pieza =>
  bloques.length === 0
    ? textoPdf('(Sin informe)')
    : {
        stack: bloques.map((bloque, i) => ({
          stack: [dibujarBloque(bloque, opciones)],
          margin: [bloque.sangria * 10, i ? 4 : 0, 0, 0],
        })),
      }

/** The pictures in a text, as far as they can be had. */
export async function imagenesDeTexto(bloques: readonly BloqueHtmlPdf[]): Promise<ImagenesDeTexto> {
  const fuentes = new Set(bloques.flatMap(bloque => (bloque.tipo === 'imagen' ? bloque.src : [])))
  const leidas = await Promise.all(
    [...fuentes].map(async src => [src, await imagenPdf(src, LADO_IMAGEN)] as const),
  )
  return new Map(leidas.flatMap(([src, imagen]) => (imagen ? [[src, imagen] as const] : [])))
}

/** The same of what somebody wrote, with its pictures. */
export async function htmlAPdf(html: string): Promise<Pieza> {
  const bloques = bloquesDesdeHtml(html)
  return bloquesAPdf(bloques, { imagenes: await imagenesDeTexto(bloques) })
}
