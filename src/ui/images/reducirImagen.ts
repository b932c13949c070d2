import { comoJpeg } from './comoJpeg'

/** The longer side of a photo that is kept with a record. */
export const LADO_FOTO = 2000

/**
 * The picture, no larger than that on its longer side: as JPEG on white, or as PNG, which keeps what is transparent.
 * Nothing where it can't be read, or this machine can't draw, or where it is small enough and weighs no more than `ligera`.
 */
export async function reducirImagen(
  bytes: Uint8Array,
  ladoMayor: number,
  tipo: 'image/jpeg' | 'image/png' = 'image/jpeg',
  ligera = 0,
): Promise<Uint8Array | undefined> {
  if (typeof OffscreenCanvas === 'undefined' || bytes.length === 0) return undefined
  try {
    const imagen = await createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>]))
    const escala = Math.min(1, ladoMayor / Math.max(imagen.width, imagen.height))
    if (escala === 1 && bytes.length <= ligera) return undefined
    const lienzo = new OffscreenCanvas(
      Math.max(1, Math.round(imagen.width * escala)),
      Math.max(1, Math.round(imagen.height * escala)),
    )
    const pincel = lienzo.getContext('2d')!
    pincel.imageSmoothingQuality = 'high'
    if (tipo === 'image/jpeg') {
      pincel.fillStyle = '#fff'
      pincel.fillRect(0, 0, lienzo.width, lienzo.height)
    }
    pincel.drawImage(imagen, 0, 0, lienzo.width, lienzo.height)
    imagen.close()
    if (tipo === 'image/jpeg') return await comoJpeg(lienzo)
    return new Uint8Array(await (await lienzo.convertToBlob({ type: tipo })).arrayBuffer())
  } catch {
    return undefined
  }
}
