import { keyframes, styled } from '@mui/material/styles'
import { useSyncExternalStore } from 'react'
import { plataforma } from '#platform/Plataforma'
import { conDedo } from '../pantalla'
import { RADIO_CONTROL } from '../temas'
import { Icono } from '../text/Icono'
import { TONOS_AVISO } from '../tonos'

const aparecer = keyframes`from { opacity: 0 }`

/** Over the field in which it stands, or beside which. The press that it asks for goes through it, and brings the keys back. */
const Cubierta = styled('span')({
  position: 'absolute',
  inset: 0,
  zIndex: 1,
  display: 'flex',
  alignItems: 'center',
  gap: 8,
  padding: '0 14px',
  borderRadius: RADIO_CONTROL,
  fontSize: 15,
  fontWeight: 600,
  pointerEvents: 'none',
  color: TONOS_AVISO.aviso.texto,
  background: TONOS_AVISO.aviso.fondo,
  // A window that only opens and closes says nothing.
  animation: `${aparecer} 0.15s 0.8s backwards`,
})

/**
 * A scanner writes wherever the keys are: into another window, the address bar, the list of downloads that a browser
 * opens by itself. The field looks ready all the while, and the goods would leave uncharged, or come in uncounted.
 */
export function AvisoSinTeclado() {
  const { vida } = plataforma()
  const enOtraParte = useSyncExternalStore(vida.alCambiar, () => vida.estado === 'inactive')
  if (!enOtraParte || conDedo()) return null
  return (
    <Cubierta role="status">
      <Icono nombre="ads_click" tamano={20} />
      Haz clic aquí para seguir escaneando
    </Cubierta>
  )
}
