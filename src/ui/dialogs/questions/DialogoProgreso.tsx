/*
 * Shows the message and advance of running work, and lets the user cancel where the work allows
 * it. The dialog keeps no state of its own: it reads everything from progreso, and as an observer
 * it redraws when the observable values it read change.
 */
import Dialog from '@mui/material/Dialog'
import { keyframes, styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useRetener } from '#nav/routes/pagina'
import { Boton } from '../../fields/Boton'
import { BarraAvance } from '../BarraAvance'
import type { Progreso } from '../Progreso'

const aparecer = keyframes`from { opacity: 0 }`

// The page is closed to the user at once; only work that takes a moment shows why.
const Marco = styled(Dialog)({
  '& .papel': { width: 340, padding: 20, animation: `${aparecer} 120ms 250ms backwards` },
  '& p': { margin: '0 0 14px', textAlign: 'center', whiteSpace: 'pre-line' },
  '& .MuiButton-root': { marginTop: 14, alignSelf: 'center' },
})

/**
 * Kept outside the component, so the hook gets the same function on each render.
 */
const quedarse = () => true

interface PropsProgreso {
  progreso: Progreso
  cerrar: () => void
}

export const DialogoProgreso = observer(({ progreso, cerrar }: PropsProgreso) => {
  const { mensaje, fraccion, cancelable } = progreso
  const cancelar = () => {
    // The Escape shortcut is registered even when the work can't be cancelled, so the check has to
    // be here too.
    if (!cancelable) return
    progreso.cancelar()
    cerrar()
  }
  // 0.426 becomes 43. A missing fraction, or one that rounds to 0 such as 0.004, shows the message
  // without a percentage.
  const porciento = fraccion && Math.round(fraccion * 100)
  useRetener(quedarse)
  useAtajos(30, [{ tecla: 'Escape', accion: cancelar, etiqueta: 'Cancelar', enBarra: cancelable }])
  return (
    <Marco
      open
      aria-label={mensaje}
      aria-busy
      slotProps={{ paper: { className: 'papel' }, backdrop: { invisible: true } }}
    >
      <p role="status">{porciento ? `${mensaje}\n${porciento} %` : mensaje}</p>
      <BarraAvance etiqueta={mensaje} fraccion={fraccion || undefined} />
      {cancelable && <Boton variante="texto" etiqueta="Cancelar" alPresionar={cancelar} />}
    </Marco>
  )
})
