import { styled } from '@mui/material/styles'
import { useEffect, useRef, useState } from 'react'
import { mostrarAviso } from '../dialogs/avisos'
import { intentar } from '../dialogs/intentar'
import { Boton } from '../fields/Boton'
import { BotonIcono } from '../fields/BotonIcono'
import { contar } from '../lists/NombreRegistros'
import { leerImagen, prepararLector } from './leerImagen'

/** A hand holds still for longer than this, and a slow phone keeps time for its picture. */
const MS_ENTRE_MIRADAS = 80
/** A code that can't be read for a moment, in a hand that trembles, hasn't gone yet. */
const MS_FUERA = 800
/** Wide enough for the thin bars of a small label. */
const ANCHO_LEIDO = 1280

const Marco = styled('div')(({ theme: { palette } }) => ({
  position: 'relative',
  flex: '1 1 0',
  minHeight: 0,
  background: '#000',
  '& video': { display: 'block', width: '100%', height: '100%', objectFit: 'cover' },
  '& .linterna': {
    position: 'absolute',
    top: 12,
    right: 12,
    color: '#fff',
    background: '#0008',
    borderRadius: '50%',
  },
  '& .ayuda': {
    position: 'absolute',
    inset: 'auto 16px 24px',
    margin: '0 auto',
    maxWidth: 420,
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 16,
    padding: '12px 16px',
    borderRadius: 12,
    textAlign: 'center',
    background: palette.background.paper,
    boxShadow: '0 8px 24px #00000066',
  },
}))

const AYUDA = 'Apunta al código de barras o QR. Se detecta automáticamente.'

const MOTIVOS: Record<string, [titulo: string, mensaje: string]> = {
  NotAllowedError: [
    'Permisos',
    'Se requiere permiso de cámara para escanear. Permítelo junto a la dirección de esta página.',
  ],
  NotFoundError: ['Cámara', 'Este equipo no tiene cámara.'],
  NotReadableError: ['Cámara', 'Otro programa está usando la cámara.'],
}

type ConLinterna = MediaTrackCapabilities & { torch?: boolean }

interface PropsVista {
  cerrar: (codigo?: string) => void
  /** Takes each code that comes into the picture; without it the first one closes the camera. */
  alLeer?: (codigo: string) => unknown
}

/** The picture of the camera, until there is a code in it. */
export function VistaEscanerCamara({ cerrar, alLeer }: PropsVista) {
  const video = useRef<HTMLVideoElement>(null)
  const [pista, setPista] = useState<MediaStreamTrack>()
  const [encendida, setEncendida] = useState(false)
  const [leidos, setLeidos] = useState(0)
  const terminar = useRef(cerrar)
  terminar.current = cerrar
  const tomar = useRef(alLeer)
  tomar.current = alLeer

  useEffect(() => {
    let sigue = true
    let camara: MediaStream | undefined
    prepararLector()
    const mirar = async () => {
      camara = await navigator.mediaDevices.getUserMedia({
        video: { facingMode: 'environment', width: { ideal: 1920 }, height: { ideal: 1080 } },
      })
      if (!sigue) return
      const imagen = video.current!
      imagen.srcObject = camara
      await imagen.play()
      const [primera] = camara.getVideoTracks()
      if ((primera?.getCapabilities?.() as ConLinterna | undefined)?.torch) setPista(primera)
      for await (const codigo of codigosDe(imagen, () => sigue)) {
        if (!tomar.current) return terminar.current(codigo)
        setLeidos(cuantos => cuantos + 1)
        await intentar(tomar.current, codigo)
      }
    }
    mirar()
      .catch(error => {
        if (!sigue) return
        const [titulo, mensaje] = MOTIVOS[error.name] ?? ['Cámara', 'No se pudo usar la cámara.']
        terminar.current()
        mostrarAviso(titulo, mensaje, { error })
      })
      .finally(soltar)
    function soltar() {
      for (const una of camara?.getTracks() ?? []) una.stop()
    }
    return () => {
      sigue = false
      soltar()
    }
  }, [])

  const alternar = async () => {
    await pista?.applyConstraints({ advanced: [{ torch: !encendida } as MediaTrackConstraintSet] })
    setEncendida(!encendida)
  }
  return (
    <Marco>
      <video ref={video} muted playsInline aria-label="Cámara" />
      {pista && (
        <span className="linterna">
          <BotonIcono
            icono={encendida ? 'flash_on' : 'flash_off'}
            etiqueta={encendida ? 'Apagar linterna' : 'Encender linterna'}
            encendido={encendida}
            alPresionar={alternar}
          />
        </span>
      )}
      <div className="ayuda" data-pie>
        {leidos ? contar(leidos, ['código leído', 'códigos leídos']) : AYUDA}
        {alLeer && <Boton variante="relleno" etiqueta="Listo" alPresionar={() => cerrar()} />}
      </div>
    </Marco>
  )
}

/** Each code that comes into the picture, once for as long as it stays there. */
async function* codigosDe(video: HTMLVideoElement, sigue: () => boolean) {
  const lienzo = document.createElement('canvas')
  const trazos = lienzo.getContext('2d', { willReadFrequently: true })!
  let [ultimo, visto] = ['', 0]
  while (sigue()) {
    const { videoWidth, videoHeight } = video
    // Behind another window it sells nothing that happens to lie there, and forgets nothing that it has read.
    if (video.closest('[inert]')) visto = performance.now()
    else if (videoWidth) {
      const escala = Math.min(1, ANCHO_LEIDO / Math.max(videoWidth, videoHeight))
      lienzo.width = Math.round(videoWidth * escala)
      lienzo.height = Math.round(videoHeight * escala)
      trazos.drawImage(video, 0, 0, lienzo.width, lienzo.height)
      const codigo = await leerImagen(trazos.getImageData(0, 0, lienzo.width, lienzo.height))
      if (codigo && codigo !== ultimo) yield codigo
      if (codigo) [ultimo, visto] = [codigo, performance.now()]
      else if (performance.now() - visto > MS_FUERA) ultimo = ''
    }
    await new Promise(seguir => setTimeout(seguir, MS_ENTRE_MIRADAS))
  }
}
