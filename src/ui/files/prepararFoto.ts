/*
 * Shrinks a picked image to a JPEG, and hands back the same object whenever that saves no bytes.
 */
import type { ArchivoElegido } from '#platform/Sistema'
import { LADO_FOTO, reducirImagen } from '../images/reducirImagen'

/** Small enough to keep and to send. */
export async function prepararFoto(archivo: ArchivoElegido): Promise<ArchivoElegido> {
  if (!archivo.tipo.startsWith('image/')) return archivo
  const reducida = (await reducirImagen(archivo.bytes, LADO_FOTO)) ?? archivo.bytes
  if (reducida.length >= archivo.bytes.length) return archivo
  // patio.norte.png becomes patio.norte.jpg, but .png becomes .png.jpg.
  return { nombre: `${archivo.nombre.replace(/(.)\.[^.]*$/, '$1')}.jpg`, tipo: 'image/jpeg', bytes: reducida }
}
