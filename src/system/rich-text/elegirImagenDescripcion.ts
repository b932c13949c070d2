import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '#ui/dialogs/avisos'
import { reducirImagen } from '#ui/images/reducirImagen'

const LADO = 900

/** A picture of this machine, small enough to be part of the text; nothing when the user picked none. */
export async function elegirImagenDescripcion({ camara = false } = {}): Promise<string | undefined> {
  const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: ['image/*'], camara })
  if (!archivo) return undefined
  const bytes = await reducirImagen(archivo.bytes, LADO)
  if (!bytes) {
    mostrarAviso('Imagen', 'No se pudo leer la imagen. Si pesa más de 1 MB, elige otra.')
    return undefined
  }
  return new Promise((listo, fallar) => {
    const lector = new FileReader()
    lector.onload = () => listo(String(lector.result))
    lector.onerror = () => fallar(lector.error)
    lector.readAsDataURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: 'image/jpeg' }))
  })
}
