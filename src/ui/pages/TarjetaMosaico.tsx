import ButtonBase from '@mui/material/ButtonBase'
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { useOcupado } from '../fields/useOcupado'
import { pista } from '../pistas'
import { porTema } from '../porTema'
import { RADIO_TARJETA } from '../temas'
import { Icono } from '../text/Icono'
import { enRenglones } from '../text/recorte'
import { CON_HOLGURA } from './RejillaMosaicos'

interface PropsMosaico {
  titulo: string
  descripcion?: string
  icono: string
  /** Draws a sign of its own in place of the icon, for instance a logo. */
  dibujo?: ReactNode
  /** Any CSS colour; both themes see to it that it shows. */
  color: string
  alPresionar: () => unknown
  destacada?: boolean
  /** What people come for most: filled. */
  principal?: boolean
  ocupada?: boolean
  /** The key that opens it. */
  numero?: number
  /** How many things wait behind it; 0 shows nothing. */
  insignia?: number
  /** It can be dragged to another place. */
  movible?: boolean
}

/** With what it says of itself beside its sign. */
const ACOSTADA = {
  display: 'grid',
  gridTemplateColumns: 'auto minmax(0, 1fr)',
  alignContent: 'center',
  gap: '1px 12px',
  // The digit has the upper right corner.
  padding: '5px 30px 5px 12px',
  borderRadius: RADIO_TARJETA,
  textAlign: 'start',
  '& .signo': { gridRow: 'span 2', width: 44, height: 44, borderRadius: 12, fontSize: 24 },
  '& .titulo': { alignSelf: 'end', minHeight: 0, fontSize: 15 },
  '& .titulo:last-child': { gridRow: 'span 2', alignSelf: 'center' },
  '& .descripcion': { display: '-webkit-box', WebkitLineClamp: 2, fontSize: 13, lineHeight: 1.2 },
  '& kbd': { left: 'auto', right: 8 },
} as const

// Sizes follow the room that `RejillaMosaicos` has, not the window.
const Loseta = styled(ButtonBase)(
  porTema(({ palette }) => ({
    position: 'relative',
    flexDirection: 'column',
    justifyContent: 'center',
    width: '100%',
    height: '100%',
    gap: 7,
    padding: '8px 6px',
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    background: palette.background.paper,
    textAlign: 'center',
    // The same hue, but never too dark or too pale for the theme.
    '--vivo': `oklch(from var(--color) ${palette.mode === 'dark' ? 'max(l, 0.75)' : 'min(l, 0.58)'} c h)`,
    '--tinte': `color-mix(in srgb, var(--vivo) ${palette.mode === 'dark' ? 20 : 12}%, transparent)`,
    '&.destacada': { borderColor: 'color-mix(in srgb, var(--vivo) 55%, transparent)' },
    '&.principal': { background: palette.primary.main, color: palette.primary.contrastText },
    '&.principal .signo': { background: '#ffffff2e', color: 'inherit' },
    '@media (hover: hover)': {
      '&:hover': { borderColor: palette.marca.acento, boxShadow: `0 0 0 1.2px ${palette.marca.acento}` },
    },
    '&.Mui-focusVisible': { outline: `2.2px solid ${palette.marca.acento}`, outlineOffset: 1 },
    '& .signo': {
      position: 'relative',
      display: 'grid',
      placeItems: 'center',
      width: 50,
      height: 50,
      borderRadius: 12,
      background: 'var(--tinte)',
      color: 'var(--vivo)',
      fontSize: 28,
    },
    '& .signo .icono': { fontSize: 'inherit' },
    // Room for two lines, whether they are needed or not: the signs of a row stand in one line.
    '& .titulo': {
      minHeight: '2.4em',
      fontSize: 13,
      fontWeight: 600,
      lineHeight: 1.2,
      overflowWrap: 'anywhere',
    },
    '& .titulo, & .descripcion': {
      ...enRenglones(4),
    },
    '& .descripcion': { display: 'none', fontSize: 11.5, lineHeight: 1.3, color: palette.text.secondary },
    '& .insignia': {
      position: 'absolute',
      top: -6,
      right: -8,
      minWidth: 20,
      padding: '0 5px',
      borderRadius: 10,
      background: palette.error.main,
      color: palette.error.contrastText,
      fontSize: 11,
      fontWeight: 700,
      lineHeight: '20px',
    },
    '& kbd, & .asa': { position: 'absolute', top: 6, left: 7, color: palette.text.secondary },
    '& kbd': {
      padding: '1px 5px',
      border: `1px solid ${palette.marca.contorno}`,
      borderRadius: 5,
      font: '600 11px/1.3 Roboto, sans-serif',
    },
    '& .asa': { opacity: 0.7 },
    '@media (hover: none)': { '& kbd': { display: 'none' } },
    '.explicada &': ACOSTADA,
    [CON_HOLGURA]: {
      gap: 10,
      padding: 12,
      borderRadius: 12,
      '& .signo': { width: 52, height: 52, fontSize: 30 },
      '& .titulo': { fontSize: 14.5 },
      '.descrita &': ACOSTADA,
    },
  })),
)

/** A large tile that opens a place of the program. */
export function TarjetaMosaico({
  titulo,
  descripcion = '',
  icono,
  dibujo,
  color,
  alPresionar,
  destacada,
  principal,
  ocupada,
  numero,
  insignia = 0,
  movible,
}: PropsMosaico) {
  const [enCurso, presionar] = useOcupado(alPresionar)
  const ocupado = ocupada || enCurso
  return (
    <Loseta
      {...marca('tarjeta', titulo, icono)}
      {...pista(movible ? 'Arrastra para reordenar' : descripcion || titulo)}
      className={principal ? 'principal' : destacada ? 'destacada' : undefined}
      style={{ ['--color' as string]: color }}
      aria-busy={ocupado || undefined}
      aria-keyshortcuts={numero ? String(numero) : undefined}
      onClick={() => {
        if (!ocupado) void presionar()
      }}
    >
      {numero && <kbd aria-hidden>{numero}</kbd>}
      {movible && <Icono nombre="drag_indicator" tamano={16} className="asa" />}
      <span className="signo">
        {ocupado ? (
          <CircularProgress size={24} thickness={4.5} color="inherit" aria-hidden />
        ) : (
          (dibujo ?? <Icono nombre={icono} />)
        )}
        {insignia > 0 && (
          <span className="insignia">
            {insignia > 99 ? '99+' : insignia}
            <span className="solo-lectores">{insignia === 1 ? ' pendiente' : ' pendientes'}</span>
          </span>
        )}
      </span>
      <span className="titulo">{titulo}</span>
      {descripcion && <span className="descripcion">{descripcion}</span>}
    </Loseta>
  )
}
