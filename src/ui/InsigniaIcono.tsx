/*
 * Draws a section's icon at 18 px in the middle of a rounded 32 px tile, coloured by the theme.
 */
import { styled } from '@mui/material/styles'
import { Icono } from './Icono'
import { porTema } from './porTema'

/**
 * flexShrink 0 keeps it square beside a long title.
 */
const Loseta = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 32,
    height: 32,
    borderRadius: 10,
    background: palette.marca.suave,
    color: palette.primary.main,
  })),
)

/** The small tile with the icon of a section. */
export const InsigniaIcono = ({ icono }: { icono: string }) => (
  <Loseta>
    <Icono nombre={icono} tamano={18} />
  </Loseta>
)
