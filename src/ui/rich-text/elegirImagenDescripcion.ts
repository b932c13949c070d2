import { plataforma } from '#platform/Plataforma'
import { mostrarAviso } from '../dialogs/avisos'
import { reducirImagen } from '../images/reducirImagen'

/** The longer side of a picture within a text. */
export const LADO_IMAGEN = 900

/** A picture of this machine, as JPEG and small enough for a text; nothing when the user picked none. */
export async function elegirImagenDescripcion({ camara = false } = {}): Promise<Uint8Array | undefined> {
  const [archivo] = await plataforma().sistema.elegirArchivos({ tipos: ['image/*'], camara })
  return archivo && prepararImagen(archivo.bytes)
}

/** Says so where it can't be read. */
export async function prepararImagen(archivo: Uint8Array): Promise<Uint8Array | undefined> {
  const bytes = await reducirImagen(archivo, LADO_IMAGEN)
  if (!bytes) mostrarAviso('Imagen', 'No se pudo leer la imagen. Si pesa más de 1 MB, elige otra.')
  return bytes
}
