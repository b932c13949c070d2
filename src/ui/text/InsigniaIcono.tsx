import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { Icono } from './Icono'

/** The small tile at the head of a row or a section. */
export const Loseta = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 32,
    height: 32,
    borderRadius: 10,
    background: `var(--loseta, ${palette.marca.suave})`,
    color: palette.primary.main,
    '&.propia': {
      background: 'var(--color)',
      // Black on what is light, white on what is dark.
      color: 'oklch(from var(--color) calc((l - 0.7) * -1000) 0 0)',
    },
  })),
)

interface PropsInsignia {
  icono: string
  /** Of the tile, where it tells something. */
  color?: string
}

/** The small tile with the icon of a section or a row. */
export const InsigniaIcono = ({ icono, color }: PropsInsignia) => (
  <Loseta
    className={color ? 'insignia propia' : 'insignia'}
    style={color ? { ['--color' as string]: color } : undefined}
  >
    <Icono nombre={icono} tamano={18} />
  </Loseta>
)
