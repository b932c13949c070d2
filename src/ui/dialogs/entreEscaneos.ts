import type { RefObject } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { mostrarBannerAviso } from './avisos'

export interface SiguienteEscaneo {
  /** The question is asked between two scans: the next one ends it as Enter would, and this takes its code. */
  alEscanear?: (codigo: string) => void
}

/**
 * Asks something between two scans, where nobody presses Enter. `siguiente` is the code by which the question ended: it is read once
 * the answer has been used.
 */
export async function entreEscaneos<R>(
  preguntar: (opciones: SiguienteEscaneo) => Promise<R>,
): Promise<{ respuesta: R; siguiente?: string }> {
  let siguiente: string | undefined
  const respuesta = await preguntar({
    alEscanear(codigo) {
      siguiente = codigo
    },
  })
  return { respuesta, siguiente }
}

interface Pregunta extends SiguienteEscaneo {
  titulo: string
  campo: RefObject<HTMLInputElement | null>
  /** What the field offers by itself: while that stands there nobody has answered. */
  inicial?: string
  /** Ends the question with what was typed; or answers what is wrong with it, "" where the user knows. */
  contestar: (escrito: string) => string | undefined | Promise<string | undefined>
  cerrar: () => void
}

/** The dialog's part of it. Whoever scans on doesn't look up: what is no answer changes nothing, and no scan is lost by it. */
export function useSiguienteEscaneo({ titulo, campo, inicial, contestar, cerrar, alEscanear }: Pregunta) {
  const seguir = async (codigo: string) => {
    alEscanear?.(codigo)
    // What the scanner had typed is gone from the field by now.
    const escrito = campo.current?.value.trim() ?? ''
    const falta = inicial && escrito === inicial ? '' : await contestar(escrito)
    if (falta === undefined) return
    cerrar()
    if (!falta || !escrito) return
    const mensaje = `«${escrito}»: ${falta.replace(/\.$/, '')}. Quedó como estaba.`
    mostrarBannerAviso({ titulo, mensaje, tono: 'aviso', segundos: 8 })
  }
  useAtajos(20, [], { alEscanear: alEscanear && seguir })
}
