/*
 * Draws the full-screen black dialog that the picture viewers fill, and turns keys into zoom,
 * movement and page changes. It keeps no state: the zoom comes in as a prop, each key works out a
 * new one with the functions of `zoom.ts`, and `alCambiarZoom` hands it back to the owner, whose
 * next render brings it in again. The children place themselves by the class names styled here,
 * such as `foto`, `barra` and `cuenta`.
 */
import Dialog from '@mui/material/Dialog'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { enRenglones } from '../../text/recorte'
import { acercar, estaAmpliada, mover, type Zoom } from '../zoom'

interface PropsMarcoVisor {
  titulo: string
  cerrar: () => void
  zoom: Zoom
  alCambiarZoom: (zoom: Zoom) => void
  /** To the next picture, or back by -1; while one is zoomed the arrow keys move it. */
  alPasar?: (paso: 1 | -1) => void
  children: ReactNode
}

/**
 * Bar and count let touches through to the picture beneath; only their buttons and the text box
 * take them back with `pointerEvents: 'auto'`.
 */
const Marco = styled(Dialog)({
  '& .negro': { position: 'relative', background: '#000', color: '#fff', overflow: 'hidden' },
  '& .foto': { position: 'absolute', inset: 'env(safe-area-inset-top) 0 env(safe-area-inset-bottom)' },
  '& .barra': {
    position: 'absolute',
    inset: 'calc(env(safe-area-inset-top) + 4px) 4px auto',
    display: 'flex',
    alignItems: 'center',
    gap: 4,
    pointerEvents: 'none',
    '& > *': { pointerEvents: 'auto' },
  },
  '& .barra button:enabled, & .barra button:hover': { color: '#fff', backgroundColor: '#0000008a' },
  '& .barra button:disabled': { color: '#ffffff80' },
  '& .leyenda': {
    flex: 1,
    minWidth: 0,
    padding: '0 4px',
    fontSize: 15,
    textShadow: '0 0 4px #000',
    ...enRenglones(2),
  },
  '& .cuenta': {
    position: 'absolute',
    bottom: 'calc(env(safe-area-inset-bottom) + 16px)',
    width: '100%',
    textAlign: 'center',
    textShadow: '0 0 4px #000',
    pointerEvents: 'none',
  },
  '& .cuenta .texto': {
    maxWidth: 640,
    maxHeight: '22vh',
    overflowY: 'auto',
    margin: '0 auto 8px',
    padding: '8px 12px',
    borderRadius: 10,
    background: '#000a',
    fontSize: 15,
    lineHeight: 1.35,
    textAlign: 'left',
    pointerEvents: 'auto',
    '& a': { color: 'inherit' },
    // Colours were chosen on white.
    '&.con-colores': { background: '#fff', color: '#000', textShadow: 'none' },
  },
})

/**
 * How far one arrow key moves an enlarged picture, in CSS pixels.
 */
const PASO_PX = 80

/** The black room in which pictures are looked at, with the keys that grow and move them. */
export function MarcoVisor({ titulo, cerrar, zoom, alCambiarZoom, alPasar, children }: PropsMarcoVisor) {
  // A function, so that each key press measures the window as it is then, also after a turn or
  // resize.
  const caja = () => ({ ancho: innerWidth, alto: innerHeight })
  // The point is the middle of the box, so keys grow the picture around its centre. Factor 0 is
  // clamped to scale 1, where `mover` leaves no room to shift, so "0" both shrinks and recentres.
  // From 1, "+" gives 1.4, then 1.96, and stops at 5.
  const crecer = (factor: number) => () => alCambiarZoom(acercar(zoom, factor, { x: 0, y: 0 }, caja()))
  const correr = (dx: number, dy: number) => () => alCambiarZoom(mover(zoom, dx, dy, caja()))
  // The sign turns round because the picture moves against the direction looked in: ArrowRight is
  // `paso` 1 and shifts it by -80, which brings its right side into view.
  const pasar = (paso: 1 | -1) => () =>
    estaAmpliada(zoom) || !alPasar ? correr(-paso * PASO_PX, 0)() : alPasar(paso)
  useAtajos(
    22,
    [
      { tecla: 'Escape', accion: cerrar, etiqueta: 'Cerrar' },
      { tecla: '+', accion: crecer(1.4), etiqueta: 'Acercar' },
      { tecla: '-', accion: crecer(1 / 1.4), etiqueta: 'Alejar' },
      { tecla: '0', accion: crecer(0), etiqueta: 'Ver completa' },
      { tecla: 'ArrowLeft', accion: pasar(-1), etiqueta: 'Anterior', enBarra: Boolean(alPasar) },
      { tecla: 'ArrowRight', accion: pasar(1), etiqueta: 'Siguiente', enBarra: Boolean(alPasar) },
      { tecla: 'ArrowUp', accion: correr(0, PASO_PX), etiqueta: 'Mover', enBarra: false },
      { tecla: 'ArrowDown', accion: correr(0, -PASO_PX), etiqueta: 'Mover', enBarra: false },
    ],
    { titulo },
  )
  // No `onClose` is given to the dialog, so Escape closes it through the shortcut above, and it
  // stays open until the owner unmounts it.
  return (
    <Marco open fullScreen slotProps={{ paper: { className: 'negro', 'aria-label': titulo } }}>
      {children}
    </Marco>
  )
}
