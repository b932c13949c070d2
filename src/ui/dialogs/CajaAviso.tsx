/*
 * Shows a message in a tinted box; the tone picks both the tint, from `TONOS_AVISO`, and the text
 * colour, from the theme's palette.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import type { TonoAviso } from '../tonos'
import { TONOS_AVISO } from '../tonos'

const PALETA = { info: 'info', exito: 'success', error: 'error', aviso: 'warning' } as const

/**
 * `tono` only chooses colours, so it is held back from the div, where it would end up as an
 * unknown attribute.
 */
const Caja = styled('div', { shouldForwardProp: nombre => nombre !== 'tono' })<{ tono: TonoAviso }>(
  ({ theme: { palette }, tono }) => {
    return {
      padding: '12px 16px',
      borderRadius: 12,
      background: `color-mix(in srgb, ${TONOS_AVISO[tono].color} 16%, ${palette.background.paper})`,
      color: palette[PALETA[tono]].main,
      fontWeight: 600,
      textAlign: 'center',
    }
  },
)

/** A message that stands in the page, in the colour of its tone. */
export const CajaAviso = ({ tono = 'info', children }: { tono?: TonoAviso; children: ReactNode }) => (
  <Caja tono={tono}>{children}</Caja>
)
