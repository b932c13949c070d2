import { keyframes } from '@mui/material/styles'
import type { MouseEvent } from 'react'

const retirar = keyframes`to { visibility: hidden }`

/**
 * Lies over every dialog, and each step of the first-run wizard, for the half second after it appears: a second, impatient tap
 * was meant for what opened it, not for the button that now lies under the finger. Keys that are typed ahead count.
 */
export const escudoInicial = {
  estilo: {
    content: '""',
    position: 'fixed',
    inset: 0,
    zIndex: 1,
    // Nothing moves, so it lasts as long for whoever asked for less motion.
    animation: `${retirar} 500ms forwards`,
    animationDuration: '500ms !important',
  },
  /** Nor does such a tap take the cursor out of its field. */
  alPulsar: (evento: MouseEvent) => {
    if (evento.target === evento.currentTarget) evento.preventDefault()
  },
} as const
