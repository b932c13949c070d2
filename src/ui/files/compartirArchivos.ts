import { plataforma } from '#platform/Plataforma'
import type { Sistema } from '#platform/Sistema'
import { confirmar } from '../dialogs/dialogos'

/**
 * Hands files to a program that the user picks; false where this machine can't. A browser lets him pick only right after a press:
 * what took long to make or to fetch waits for another one, under `listo`.
 */
export async function compartirArchivos(
  datos: Parameters<Sistema['compartir']>[0],
  listo: string,
): Promise<boolean> {
  const tardo = globalThis.navigator?.userActivation?.isActive === false && 'share' in navigator
  if (tardo && !(await confirmar('Compartir', listo, { confirmar: 'Compartir' }))) return true
  return plataforma().sistema.compartir(datos)
}
