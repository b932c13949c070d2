const DURA_S = 0.13
const PAUSA_S = 0.04
const MS_PARA_DESPERTAR = 300

let contexto: AudioContext | undefined

/** A page that nobody has touched yet stays silent; some devices have no loudspeaker. */
export const puedeSonar = (): boolean =>
  typeof AudioContext !== 'undefined' && Boolean(navigator.userActivation?.hasBeenActive)

/** Safari begins to sound only with a touch, and a call stops it: the next touch does it again. */
const despertar = async () => contexto?.resume().catch(() => {})

function salida(): AudioContext {
  if (!contexto) {
    contexto = new AudioContext()
    for (const suceso of ['pointerup', 'keydown']) addEventListener(suceso, despertar, true)
  }
  return contexto
}

/** Nothing waits to sound later, all at once. */
async function siSuena(tocar: (audio: AudioContext) => void): Promise<void> {
  const audio = salida()
  if (audio.state !== 'running')
    await Promise.race([despertar(), new Promise(seguir => setTimeout(seguir, MS_PARA_DESPERTAR))])
  if (audio.state === 'running') tocar(audio)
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
  void siSuena(audio => {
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
  })
}

/** Fails where the file holds no sound that this device can play. */
export const leerSonido = (bytes: Uint8Array): Promise<AudioBuffer> =>
  salida().decodeAudioData(bytes.slice().buffer)

/** Its first seconds, faded out. */
export function tocarSonido(sonido: AudioBuffer, segundos: number): void {
  void siSuena(audio => {
    const fuente = new AudioBufferSourceNode(audio, { buffer: sonido })
    const ganancia = new GainNode(audio)
    const fin = audio.currentTime + segundos
    ganancia.gain.setTargetAtTime(0, fin - 1, 0.2)
    fuente.connect(ganancia).connect(audio.destination)
    fuente.start()
    fuente.stop(fin)
  })
}
