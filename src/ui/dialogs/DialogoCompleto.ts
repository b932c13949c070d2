import Dialog from '@mui/material/Dialog'
import { styled } from '@mui/material/styles'
import { DE_ESCRITORIO } from '../pantalla'

/** A dialog that covers the page. The keys that work in it stay in sight below, without its shadow. */
export const DialogoCompleto = styled(Dialog)({
  overflow: 'clip',
  [DE_ESCRITORIO]: {
    '&, & > .MuiBackdrop-root': { bottom: 'var(--alto-teclas, 0px)' },
    // Nor in that of the window from which it was opened.
    '[inert]:has(~ div &) > .MuiDialog-root > .MuiBackdrop-root': { bottom: 'var(--alto-teclas, 0px)' },
  },
})
