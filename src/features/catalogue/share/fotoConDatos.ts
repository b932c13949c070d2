/*
 * Draws a photo with the product's data written below it and returns the whole as JPEG bytes. The
 * texts are measured and broken into lines first, because the height of the canvas depends on how
 * many there are; only then is it created and painted from top to bottom. All sizes derive from
 * the width of the photo, so the text keeps its proportion. A failure rejects the promise, and the
 * caller then sends the photo without data.
 */
import type { DatosCompartir } from './textoCompartir'

const ANCHO_MAXIMO = 1280

interface Bloque {
  readonly texto: string
  /** Of the usual letter. */
  readonly tamano: number
  readonly peso: number
  readonly color: string
  /**
   * The most lines it may take; without it there is no limit.
   */
  readonly renglones?: number
}

const bloquesDe = ({ nombre, sku, precio, descripcion, disponible }: DatosCompartir): Bloque[] =>
  [
    { texto: nombre, tamano: 1.25, peso: 700, color: '#1F2937', renglones: 6 },
    { texto: sku, tamano: 0.85, peso: 400, color: '#6B7280' },
    { texto: precio, tamano: 1.3, peso: 800, color: '#0B7A3E' },
    { texto: descripcion, tamano: 0.9, peso: 400, color: '#374151', renglones: 16 },
    { texto: disponible, tamano: 0.9, peso: 600, color: '#1F2937' },
  ].filter(({ texto }) => texto)

/** A text in lines that fit; what is too long ends in dots. */
export function partirEnRenglones(
  texto: string,
  cabe: (renglon: string) => boolean,
  maximo = Number.POSITIVE_INFINITY,
): string[] {
  const renglones: string[] = []
  for (const parrafo of texto.split('\n')) {
    let renglon = ''
    for (const palabra of parrafo.split(/\s+/).filter(Boolean)) {
      const junto = renglon ? `${renglon} ${palabra}` : palabra
      // An empty line takes any word, even one too wide, which the loop below then cuts.
      if (renglon && !cabe(junto)) {
        renglones.push(renglon)
        renglon = palabra
      } else renglon = junto
      // A long code, or the address of a page, may be wider than the photo.
      while (renglon.length > 1 && !cabe(renglon)) {
        // The whole is known not to fit, so the search starts one letter shorter. It stops at one
        // letter even if that is too wide, so each round uses up something and the loop ends.
        let corte = renglon.length - 1
        while (corte > 1 && !cabe(renglon.slice(0, corte))) corte--
        renglones.push(renglon.slice(0, corte))
        renglon = renglon.slice(corte)
      }
    }
    if (renglon) renglones.push(renglon)
  }
  if (renglones.length <= maximo) return renglones
  let ultimo = renglones[maximo - 1]!
  // Letters go until the dots fit too: at 8 letters a line, "ahorrado" becomes "ahorrad…".
  while (ultimo && !cabe(`${ultimo}…`)) ultimo = ultimo.slice(0, -1)
  return [...renglones.slice(0, maximo - 1), `${ultimo.trimEnd()}…`]
}

/** A photo with what a customer wants to know under it, as JPEG: a chat shows both at once. */
export async function fotoConDatos(foto: Uint8Array, datos: DatosCompartir): Promise<Uint8Array> {
  const imagen = await createImageBitmap(new Blob([foto as Uint8Array<ArrayBuffer>]))
  // Small photos are not enlarged. One of 4000 × 3000 is drawn at 1280 × 960.
  const ancho = Math.min(imagen.width, ANCHO_MAXIMO)
  const altoFoto = Math.round((imagen.height * ancho) / imagen.width)
  // About 28 letter heights to the width, but at least 14 px: a photo 600 wide gets 21.4, one 300
  // wide gets 14.
  const letra = Math.min(46, Math.max(14, ancho / 28))
  const margen = 1.1 * letra
  // Only for measuring, as the real canvas can't be sized yet.
  const medidor = new OffscreenCanvas(1, 1).getContext('2d')!
  const bloques = bloquesDe(datos).map(({ texto, tamano, peso, color, renglones }) => {
    const fuente = `${peso} ${tamano * letra}px Roboto, sans-serif`
    // Must be set before the text is broken, since `measureText` goes by the current font.
    medidor.font = fuente
    const cabe = (renglon: string) => medidor.measureText(renglon).width <= ancho - 2 * margen
    return { fuente, color, alto: 1.25 * tamano * letra, lineas: partirEnRenglones(texto, cabe, renglones) }
  })
  const separacion = 0.45 * letra
  const altoTextos = bloques.reduce((suma, { alto, lineas }) => suma + alto * lineas.length + separacion, 0)

  // Each block added a gap after itself; the one after the last is taken off again.
  const lienzo = new OffscreenCanvas(ancho, Math.ceil(altoFoto + 2 * margen + altoTextos - separacion))
  const pincel = lienzo.getContext('2d')!
  // JPEG has no transparency: without this, the text area and the clear parts of a photo would
  // come out black.
  pincel.fillStyle = '#fff'
  pincel.fillRect(0, 0, lienzo.width, lienzo.height)
  pincel.imageSmoothingQuality = 'high'
  pincel.drawImage(imagen, 0, 0, ancho, altoFoto)
  imagen.close()
  // A white photo would run into the text.
  pincel.fillStyle = '#E5E7EB'
  pincel.fillRect(0, altoFoto, ancho, Math.max(1, 0.12 * letra))
  pincel.textBaseline = 'middle'
  let y = altoFoto + margen
  for (const { fuente, color, alto, lineas } of bloques) {
    pincel.font = fuente
    pincel.fillStyle = color
    for (const linea of lineas) {
      // With the baseline in the middle, half a line height down centres the text in its line.
      pincel.fillText(linea, margen, y + alto / 2)
      y += alto
    }
    y += separacion
  }
  const jpeg = await lienzo.convertToBlob({ type: 'image/jpeg', quality: 0.88 })
  return new Uint8Array(await jpeg.arrayBuffer())
}
