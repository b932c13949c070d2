import { type OpcionesAmbito, useAtajos } from '#nav/keyboard/useAtajos'
import type { ComandoPaleta } from './comandosPaleta'
import type { Sugerencias } from './Sugerencias'

interface OpcionesTeclas extends OpcionesAmbito {
  alElegir: (comando: ComandoPaleta) => void
  alSalir: () => void
  /** What Escape does. */
  salida: string
  /** Until then nothing is found: an Enter that came before waits for it. */
  preparar?: () => Promise<void>
}

/** The keys that move through what a search found, while the cursor stays in its field. */
export function useTeclasSugerencias(
  sugerencias: Sugerencias,
  { alElegir, alSalir, salida, preparar, ...ambito }: OpcionesTeclas,
): void {
  const { mover } = sugerencias
  const comun = { enBarra: false, alEscribir: true }
  const elegir = async () => {
    if (!sugerencias.elegido) await preparar?.()
    if (sugerencias.elegido) alElegir(sugerencias.elegido)
  }
  useAtajos(
    30,
    [
      { tecla: 'ArrowDown', etiqueta: 'Siguiente', accion: () => mover(1), ...comun },
      { tecla: 'ArrowUp', etiqueta: 'Anterior', accion: () => mover(-1), ...comun },
      { tecla: 'Enter', etiqueta: 'Abrir', accion: elegir, ...comun },
      { tecla: 'Escape', etiqueta: salida, accion: alSalir, ...comun },
    ],
    ambito,
  )
}
