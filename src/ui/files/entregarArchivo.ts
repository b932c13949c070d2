import { plataforma } from '#platform/Plataforma'
import type { ArchivoElegido } from '#platform/Sistema'
import { avisarHecho } from '../dialogs/avisos'
import { conDedo } from '../pantalla'
import { esperarToque } from './compartirArchivos'

/** Puts a file where the user wants it, and says so with `hecho`. False when he went back. */
export async function guardarArchivo(
  { nombre, bytes, tipo }: ArchivoElegido,
  hecho?: string,
): Promise<boolean> {
  const guardado = await plataforma().sistema.guardarArchivo(nombre, bytes, tipo)
  if (guardado && hecho) avisarHecho(hecho)
  return guardado
}

/**
 * Gives the user a file: on a phone to whichever program he likes, on a computer into a folder, where
 * `hecho` tells that it is there; `texto` goes along into a chat. False when he went back.
 */
export async function entregarArchivo(
  archivo: ArchivoElegido,
  hecho?: string,
  texto?: string,
): Promise<boolean> {
  if (conDedo()) {
    const datos = { titulo: archivo.nombre, texto, archivos: [archivo] }
    if (!(await esperarToque(datos, 'El archivo está listo.'))) return false
    if (await plataforma().sistema.compartir(datos)) return true
  }
  return guardarArchivo(archivo, hecho)
}
