import { PESO_IMAGEN } from '#data/media/subirMedio'

/** From the best one down. */
const CALIDADES = [0.85, 0.7, 0.55, 0.4]

/** What was drawn, no heavier than the cloud takes it: a wall full of small parts weighs twice as much as a face. */
export async function comoJpeg(lienzo: Pick<OffscreenCanvas, 'convertToBlob'>): Promise<Uint8Array> {
  let jpeg = new Blob()
  for (const quality of CALIDADES) {
    jpeg = await lienzo.convertToBlob({ type: 'image/jpeg', quality })
    if (jpeg.size <= PESO_IMAGEN) break
  }
  return new Uint8Array(await jpeg.arrayBuffer())
}
