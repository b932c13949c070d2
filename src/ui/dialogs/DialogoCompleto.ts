import Dialog from '@mui/material/Dialog'
import { styled } from '@mui/material/styles'
import { DE_ESCRITORIO } from '../pantalla'

/** A dialog that covers the page. The keys that work in it stay in sight below, without its shadow. */
export const DialogoCompleto = styled(Dialog)({
  overflow: 'clip',
  // The card of a tour that explains it stands below.
  bottom: 'var(--recorrido-sobre-ventanas, 0px)',
  [DE_ESCRITORIO]: {
    '&, & > .MuiBackdrop-root': {
      bottom: 'calc(var(--alto-teclas, 0px) + var(--recorrido-sobre-ventanas, 0px))',
    },
    // Nor do they lie under the window from which it was opened, or its shadow.
    '[inert]:has(~ div &:not(.ventana)) > .MuiDialog-root': {
      clipPath: 'inset(0 0 var(--alto-teclas, 0px))',
    },
  },
})
