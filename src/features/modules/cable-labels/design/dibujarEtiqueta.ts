/*
 * Draws a label's text on a canvas as long as the tape and as high as the print head, then hands
 * back the same pixels twice: as an image for the screen and as rows for the printer. Where text
 * may stand and how large it gets is decided in geometria; the measuring is done here, with the
 * real font.
 */
import { convertirImagen, type FilasEtiqueta, PUNTOS_CABEZAL } from '../printer/filas'
import type { Rollo } from '../Rollo'
import {
  areasDeTexto,
  type Colocacion,
  type Diseno,
  ENTRELINEA,
  geometriaEtiqueta,
  letraQueCabe,
} from './geometria'

interface EtiquetaDibujada {
  /** As people see it, and … */
  readonly imagen: ImageData
  /** … as the printer does. */
  readonly filas: FilasEtiqueta
}

const letras = (puntos: number) => `700 ${puntos}px Roboto, system-ui, sans-serif`

/** The whole strip, tail included. */
export function dibujarEtiqueta(diseno: Diseno, rollo: Rollo, colocacion: Colocacion): EtiquetaDibujada {
  const geometria = geometriaEtiqueta(rollo, colocacion)
  const { largo } = geometria
  const lienzo = new OffscreenCanvas(Math.max(largo, 1), PUNTOS_CABEZAL).getContext('2d')
  if (!lienzo) throw new Error('No se pudo dibujar la etiqueta')
  lienzo.fillStyle = '#fff'
  lienzo.fillRect(0, 0, largo, PUNTOS_CABEZAL)
  lienzo.fillStyle = '#000'
  lienzo.textAlign = 'center'
  lienzo.textBaseline = 'middle'
  const lineas = [diseno.linea1, diseno.linea2].map(linea => linea.trim()).filter(Boolean)
  // Measuring uses the font that is set at that moment, so each size tried has to be set first.
  const anchoCon = (letra: number) => {
    lienzo.font = letras(letra)
    return Math.max(...lineas.map(linea => lienzo.measureText(linea).width))
  }
  if (lineas.length)
    for (const { desde, hasta, girada } of areasDeTexto(geometria, diseno.dobleCara, rollo.colaMm)) {
      const letra = letraQueCabe(lineas.length, hasta - desde, anchoCon)
      // The last size measured need not be the one chosen: going from 8.6 to 7.6 ends the search
      // unmeasured.
      lienzo.font = letras(letra)
      lienzo.save()
      // With the origin in the middle of the area, turning by half a circle keeps the text inside
      // it.
      lienzo.translate((desde + hasta) / 2, PUNTOS_CABEZAL / 2)
      if (girada) lienzo.rotate(Math.PI)
      // Offsets are even around the middle: one line stands at 0, two lines of 37.8 dots at about
      // -19.8 and 19.8.
      for (const [i, linea] of lineas.entries())
        lienzo.fillText(linea, 0, (i - (lineas.length - 1) / 2) * letra * ENTRELINEA)
      lienzo.restore()
    }
  const imagen = lienzo.getImageData(0, 0, largo, PUNTOS_CABEZAL)
  return { imagen, filas: convertirImagen(imagen.data, largo) }
}
