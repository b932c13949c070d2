/** Whether this machine can show it: a broken file may be called a photo, too, and so may one of more dots than fit in memory. */
export async function seLeeImagen(bytes: Uint8Array): Promise<boolean> {
  if (typeof createImageBitmap === 'undefined') return bytes.length > 0
  return createImageBitmap(new Blob([bytes as Uint8Array<ArrayBuffer>])).then(
    imagen => {
      imagen.close()
      return true
    },
    () => false,
  )
}
