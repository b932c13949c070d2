/*
 * Draws a button that is just an icon, with its label as tooltip and accessible name. A press goes
 * through useOcupado, and while that or the caller says busy, a spinner takes the icon's place and
 * further presses are ignored.
 */
import CircularProgress from '@mui/material/CircularProgress'
import IconButton from '@mui/material/IconButton'
import { styled } from '@mui/material/styles'
import type { MouseEvent, Ref } from 'react'
import { Icono } from './Icono'
import { marca } from './marcas'
import { pista } from './pistas'
import { useOcupado } from './useOcupado'

export interface PropsBotonIcono {
  icono: string
  /** Its name and its tooltip. */
  etiqueta: string
  /** May answer a promise: the button is busy until it ends. Missing: shown disabled. */
  alPresionar?: (evento: MouseEvent<HTMLElement>) => unknown
  estilo?: 'normal' | 'relleno' | 'tonal'
  /** Size of the icon; 24 where missing. */
  tamano?: number
  /**
   * Set as an inline style, so it wins over the colours that the classes below give.
   */
  color?: string
  /**
   * Adds to the button's own busy state and can't switch that off.
   */
  ocupado?: boolean
  deshabilitado?: boolean
  /** For a button that is on or off. */
  encendido?: boolean
  /** For a button that opens a menu. */
  abre?: 'menu' | 'dialog'
  className?: string
  ref?: Ref<HTMLButtonElement>
}

/**
 * The two filled styles are chosen by class name. A filled button that is on keeps its contrast
 * colour, since the primary colour would vanish on a primary background.
 */
const Base = styled(IconButton)(({ theme: { palette } }) => ({
  color: 'inherit',
  '&.relleno': { backgroundColor: palette.primary.main, color: palette.primary.contrastText },
  '&.tonal': { backgroundColor: palette.marca.suave, color: palette.marca.enSuave },
  '&.relleno:hover, &.tonal:hover': { filter: 'brightness(0.94)' },
  '&.Mui-disabled': { color: palette.action.disabled, backgroundColor: 'transparent' },
  '&[aria-pressed=true]:not(.relleno)': { color: palette.primary.main },
}))

export function BotonIcono({
  icono,
  etiqueta,
  alPresionar,
  estilo = 'normal',
  tamano = 24,
  color,
  ocupado: ocupadoFuera,
  deshabilitado,
  encendido,
  abre,
  className = '',
  ref,
}: PropsBotonIcono) {
  const [enCurso, presionar] = useOcupado(alPresionar)
  const ocupado = ocupadoFuera || enCurso
  // Disabled and busy differ: a button without a handler is really disabled, while a busy one gets
  // only the aria attributes and so can keep the focus. The spinner is 4 px smaller than the icon,
  // 20 for the usual 24.
  return (
    <Base
      {...marca(abre === 'menu' ? 'desplegable' : 'botonIcono', etiqueta, icono)}
      {...pista(etiqueta)}
      ref={ref}
      className={`${estilo} ${className}`}
      style={color ? { color } : undefined}
      disabled={deshabilitado || !alPresionar}
      aria-label={etiqueta}
      aria-pressed={encendido}
      aria-haspopup={abre}
      aria-busy={ocupado || undefined}
      aria-disabled={ocupado || undefined}
      onClick={evento => {
        // aria-disabled alone doesn't stop clicks, so a second press during the first is turned
        // away here.
        if (!ocupado) void presionar(evento)
      }}
    >
      {ocupado ? (
        <CircularProgress size={tamano - 4} thickness={4} color="inherit" aria-hidden />
      ) : (
        <Icono nombre={icono} tamano={tamano} />
      )}
    </Base>
  )
}
