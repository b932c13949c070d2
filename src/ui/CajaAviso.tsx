/*
 * Draws a message in a rounded box whose text has the colour of its tone and whose background is a
 * 12% tint of the same colour.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import type { TonoAviso } from './avisos'

/**
 * From tone to the theme's palette entry; each tone needs one here.
 */
const PALETA = { info: 'info', exito: 'success', error: 'error', aviso: 'warning' } as const

/**
 * tono only serves the styling and is kept from reaching the div as an attribute.
 */
const Caja = styled('div', { shouldForwardProp: nombre => nombre !== 'tono' })<{ tono: TonoAviso }>(
  ({ theme: { palette }, tono }) => {
    const color = palette[PALETA[tono]].main
    return {
      padding: '12px 16px',
      borderRadius: 12,
      background: `color-mix(in srgb, ${color} 12%, transparent)`,
      color,
      fontWeight: 600,
      textAlign: 'center',
    }
  },
)

/** A message that stands in the page, in the colour of its tone. */
export const CajaAviso = ({ tono = 'info', children }: { tono?: TonoAviso; children: ReactNode }) => (
  <Caja tono={tono}>{children}</Caja>
)
