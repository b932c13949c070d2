import { archivosNegocio } from '#data/media/archivosNegocio'

/** Shows a picture of this device in an <img> of a formatted text, which no component draws. */
export async function ponerImagenLocal(imagen: HTMLImageElement, ruta: string): Promise<void> {
  const bytes = await archivosNegocio()
    .leer(ruta)
    .catch(() => undefined)
  if (!bytes) return
  const url = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>]))
  imagen.onload = () => URL.revokeObjectURL(url)
  imagen.src = url
}
