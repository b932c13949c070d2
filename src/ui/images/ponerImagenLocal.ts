import { archivosNegocio } from '#data/media/archivosNegocio'
import { aBase64 } from '#data/secure/base64'

/**
 * Shows a picture of this device in an <img> of a formatted text, which no component draws. All of it stands there: whoever copies the
 * text copies the picture.
 */
export async function ponerImagenLocal(imagen: HTMLImageElement, ruta: string): Promise<void> {
  const bytes = await archivosNegocio()
    .leer(ruta)
    .catch(() => undefined)
  if (bytes) imagen.src = `data:image/jpeg;base64,${aBase64(bytes)}`
}
