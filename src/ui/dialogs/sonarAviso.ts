import type { TonoAviso } from '../tonos'

/** Notes in Hz, one after the other: who looks at the customer hears that something didn't work. */
const NOTAS: Record<TonoAviso, readonly number[]> = {
  info: [],
  exito: [1175],
  aviso: [392, 392],
  error: [330, 220],
}
const DURA_S = 0.13
const PAUSA_S = 0.04
const VOLUMEN = 0.16

let contexto: AudioContext | undefined

/** A device without a loudspeaker, or a page that nobody has touched yet, stays silent. */
export function sonarAviso(tono: TonoAviso): void {
  const notas = NOTAS[tono]
  if (notas.length === 0 || typeof AudioContext === 'undefined' || !navigator.userActivation?.hasBeenActive)
    return
  contexto ??= new AudioContext()
  const empieza = contexto.currentTime + 0.01
  for (const [i, nota] of notas.entries()) {
    const desde = empieza + i * (DURA_S + PAUSA_S)
    const fuente = new OscillatorNode(contexto, {
      frequency: nota,
      type: tono === 'exito' ? 'sine' : 'square',
    })
    const volumen = new GainNode(contexto, { gain: tono === 'exito' ? VOLUMEN / 2 : VOLUMEN / 3 })
    volumen.gain.setTargetAtTime(0, desde + DURA_S * 0.7, DURA_S / 8)
    fuente.connect(volumen).connect(contexto.destination)
    fuente.start(desde)
    fuente.stop(desde + DURA_S)
  }
}
