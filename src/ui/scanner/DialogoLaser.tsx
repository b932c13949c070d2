/*
 * Asks the user to scan and closes with one of three answers: the code that alEscanear hands over,
 * USAR_CAMARA from the button that stands there only while camaras.hay, or nothing. escanearCodigo
 * goes on to the camera for USAR_CAMARA alone.
 */
import { useEffect } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { MarcoDialogo } from '../dialogs/MarcoDialogo'
import { Icono } from '../text/Icono'
import { camaras } from './camaras'
import { USAR_CAMARA } from './escanearCodigo'

const MS_PARA_LEER = 10_000

interface PropsLaser {
  titulo: string
  cerrar: (leido?: string | typeof USAR_CAMARA) => void
}

/** Waits for what the laser of a handheld terminal reads: it arrives as if it were typed. */
export function DialogoLaser({ titulo, cerrar }: PropsLaser) {
  useEffect(() => {
    // The timer passes no argument, so time that runs out counts as "Cancelar": cerrar gets
    // undefined. A new cerrar starts the ten seconds again, and a dialog that has gone calls
    // nothing.
    const reloj = setTimeout(cerrar, MS_PARA_LEER)
    return () => clearTimeout(reloj)
  }, [cerrar])
  useAtajos(26, [], { alEscanear: cerrar })
  return (
    <MarcoDialogo
      titulo={titulo}
      cancelar="Cancelar"
      cerrar={() => cerrar()}
      otras={
        camaras.hay
          ? [{ etiqueta: 'Usar cámara', icono: 'photo_camera', alPresionar: () => cerrar(USAR_CAMARA) }]
          : []
      }
    >
      <div style={{ display: 'grid', gap: 12, justifyItems: 'center', textAlign: 'center' }}>
        <Icono nombre="qr_code_scanner" tamano={56} />
        <span>
          Escanee ahora con el láser del PDA.
          <br />
          Si no enciende, presione el botón de escaneo.
        </span>
      </div>
    </MarcoDialogo>
  )
}
