const DURA_S = 0.13
const PAUSA_S = 0.04

let contexto: AudioContext | undefined

/** A page that nobody has touched yet stays silent; some devices have no loudspeaker. */
export const puedeSonar = (): boolean =>
  typeof AudioContext !== 'undefined' && Boolean(navigator.userActivation?.hasBeenActive)

const salida = (): AudioContext => {
  contexto ??= new AudioContext()
  return contexto
}

interface OpcionesNotas {
  onda?: OscillatorType
  volumen: number
  /** Seconds that each one lasts. */
  dura?: number
}

/** Notes in Hz, one after the other. */
export function tocarNotas(
  notas: readonly number[],
  { onda = 'sine', volumen, dura = DURA_S }: OpcionesNotas,
): void {
  if (notas.length === 0 || !puedeSonar()) return
  const audio = salida()
  const empieza = audio.currentTime + 0.01
  for (const [i, nota] of notas.entries()) {
    const desde = empieza + i * (dura + PAUSA_S)
    const fuente = new OscillatorNode(audio, { frequency: nota, type: onda })
    const ganancia = new GainNode(audio, { gain: volumen })
    ganancia.gain.setTargetAtTime(0, desde + dura * 0.7, dura / 8)
    fuente.connect(ganancia).connect(audio.destination)
    fuente.start(desde)
    fuente.stop(desde + dura)
  }
}

/** Fails where the file holds no sound that this device can play. */
export const leerSonido = (bytes: Uint8Array): Promise<AudioBuffer> =>
  salida().decodeAudioData(bytes.slice().buffer)

/** Its first seconds, faded out. */
export function tocarSonido(sonido: AudioBuffer, segundos: number): void {
  const audio = salida()
  const fuente = new AudioBufferSourceNode(audio, { buffer: sonido })
  const ganancia = new GainNode(audio)
  const fin = audio.currentTime + segundos
  ganancia.gain.setTargetAtTime(0, fin - 1, 0.2)
  fuente.connect(ganancia).connect(audio.destination)
  fuente.start()
  fuente.stop(fin)
}
