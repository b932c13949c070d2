/*
 * Builds a signature block 100 points wide: a label, then the signature picture or an empty frame,
 * then a ruled line with the name and an optional detail.
 */
import type { ImagenPdf } from './imagenes'
import type { Pieza } from './motor'
import { caja, colores, LINEA, PIZARRA } from './piezas'

interface DatosFirma {
  etiqueta: string
  nombre: string
  /** A second, smaller line, as for a licence. */
  detalle?: string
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
  // Column, picture and empty frame share this width, so the signature stays within its column.
  const ancho = 100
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
  // The empty star column takes up the rest of the width and so pushes the block to the chosen
  // side.
  return { columns: alDerecha ? [{ text: '', width: '*' }, bloque] : [bloque, { text: '', width: '*' }] }
}
