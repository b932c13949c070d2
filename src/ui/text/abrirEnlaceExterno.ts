import { plataforma } from '#platform/Plataforma'

/** Everything else could run something, here or on the machine. */
const PERMITIDO = /^(https?|mailto|tel):/i

/** Opens an address outside of the program. False when it isn't one to open, or the machine couldn't. */
export async function abrirEnlaceExterno(url: string): Promise<boolean> {
  const direccion = url.trim()
  if (!PERMITIDO.test(direccion)) return false
  return plataforma()
    .sistema.abrirEnlace(direccion)
    .catch(() => false)
}
