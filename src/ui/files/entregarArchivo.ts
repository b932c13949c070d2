import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { conDedo } from '../pantalla'

/**
 * Gives the user a file: on a phone to whichever program he likes, on a computer into a folder. False when he went
 * back.
 */
export async function entregarArchivo(archivo: ArchivoElegido): Promise<boolean> {
  const { sistema } = plataforma()
  if (conDedo() && (await sistema.compartir({ titulo: archivo.nombre, archivos: [archivo] }))) return true
  return sistema.guardarArchivo(archivo.nombre, archivo.bytes, archivo.tipo)
}
