import { styled } from '@mui/material/styles'
import { useEffect, useRef, useState } from 'react'
import { mostrarAviso } from '../dialogs/avisos'
import { BotonIcono } from '../fields/BotonIcono'
import { leerImagen, prepararLector } from './leerImagen'

/** A hand holds still for longer than this, and a slow phone keeps time for its picture. */
const MS_ENTRE_MIRADAS = 80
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
    padding: '12px 16px',
    borderRadius: 12,
    textAlign: 'center',
    background: palette.background.paper,
    boxShadow: '0 8px 24px #00000066',
  },
}))

const MOTIVOS: Record<string, [titulo: string, mensaje: string]> = {
  NotAllowedError: [
    'Permisos',
    'Se requiere permiso de cámara para escanear. Permítelo junto a la dirección de esta página.',
  ],
  NotFoundError: ['Cámara', 'Este equipo no tiene cámara.'],
  NotReadableError: ['Cámara', 'Otro programa está usando la cámara.'],
}

type ConLinterna = MediaTrackCapabilities & { torch?: boolean }

/** The picture of the camera, until there is a code in it. */
export function VistaEscanerCamara({ cerrar }: { cerrar: (codigo?: string) => void }) {
  const video = useRef<HTMLVideoElement>(null)
  const [pista, setPista] = useState<MediaStreamTrack>()
  const [encendida, setEncendida] = useState(false)
  const terminar = useRef(cerrar)
  terminar.current = cerrar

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
      const codigo = await buscarEn(imagen, () => sigue)
      if (sigue && codigo) terminar.current(codigo)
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
      <div className="ayuda">Apunta al código de barras o QR. Se detecta automáticamente.</div>
    </Marco>
  )
}

async function buscarEn(video: HTMLVideoElement, sigue: () => boolean): Promise<string | undefined> {
  const lienzo = document.createElement('canvas')
  const trazos = lienzo.getContext('2d', { willReadFrequently: true })!
  while (sigue()) {
    const { videoWidth, videoHeight } = video
    if (videoWidth) {
      const escala = Math.min(1, ANCHO_LEIDO / Math.max(videoWidth, videoHeight))
      lienzo.width = Math.round(videoWidth * escala)
      lienzo.height = Math.round(videoHeight * escala)
      trazos.drawImage(video, 0, 0, lienzo.width, lienzo.height)
      const codigo = await leerImagen(trazos.getImageData(0, 0, lienzo.width, lienzo.height))
      if (codigo) return codigo
    }
    await new Promise(seguir => setTimeout(seguir, MS_ENTRE_MIRADAS))
  }
  return undefined
}
