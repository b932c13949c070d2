import { tocarNotas } from '../sonidos'
import type { TonoAviso } from '../tonos'

/** Who looks at the customer hears that something didn't work. */
const NOTAS: Record<TonoAviso, readonly number[]> = {
  info: [],
  exito: [1175],
  aviso: [392, 392],
  error: [330, 220],
}
const VOLUMEN = 0.16

export const sonarAviso = (tono: TonoAviso): void =>
  tocarNotas(
    NOTAS[tono],
    tono === 'exito' ? { volumen: VOLUMEN / 2 } : { onda: 'square', volumen: VOLUMEN / 3 },
  )
