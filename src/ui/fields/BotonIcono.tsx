import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import type { Ref } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { pista } from '../pistas'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { useOcupado } from './useOcupado'

interface PropsBotonIcono {
  icono: string
  /** Its name and its tooltip … */
  etiqueta: string
  /** … unless that says more. */
  explicacion?: string
  /** May answer a promise: the button is busy until it ends. Missing: shown disabled. */
  alPresionar?: () => unknown
  estilo?: 'normal' | 'relleno' | 'tonal'
  /** Size of the icon; 24 where missing. */
  tamano?: number
  color?: string
  ocupado?: boolean
  deshabilitado?: boolean
  /** For a button that is on or off. */
  encendido?: boolean
  /** For a button that opens a menu. */
  abre?: 'menu' | 'dialog'
  /** Tab passes it by, as where it comes and goes between two fields; F8 gives it a letter all the same. */
  sinTab?: boolean
  className?: string
  ref?: Ref<HTMLButtonElement>
}

// Not the toolkit's own, which takes five times as long: lists show these by the hundred.
const Base = styled('button')(
  porTema(({ palette }) => ({
    display: 'inline-flex',
    alignItems: 'center',
    justifyContent: 'center',
    flexShrink: 0,
    padding: 8,
    borderRadius: '50%',
    '@media (pointer: coarse)': { minWidth: 44, minHeight: 44 },
    '@media (hover: hover)': { '&:hover': { backgroundColor: palette.action.hover } },
    '&:active': { backgroundColor: palette.action.focus },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
    '&.relleno, &.relleno:hover': {
      backgroundColor: palette.primary.main,
      color: palette.primary.contrastText,
    },
    '&.tonal, &.tonal:hover': { backgroundColor: palette.marca.suave, color: palette.marca.enSuave },
    '&.relleno:hover, &.tonal:hover': { filter: 'brightness(0.94)' },
    '&[aria-pressed=true]:not(.relleno)': { color: palette.primary.main },
    '&:disabled, &:disabled:hover': {
      background: 'none',
      color: palette.action.disabled,
      filter: 'none',
    },
    '&[aria-busy]': { cursor: 'progress' },
  })),
)

export function BotonIcono({
  icono,
  etiqueta,
  explicacion = etiqueta,
  alPresionar,
  estilo = 'normal',
  tamano = 24,
  color,
  ocupado: ocupadoFuera,
  deshabilitado,
  encendido,
  abre,
  sinTab,
  className = '',
  ref,
}: PropsBotonIcono) {
  const [enCurso, presionar] = useOcupado(alPresionar)
  const ocupado = ocupadoFuera || enCurso
  return (
    <Base
      type="button"
      {...marca(abre === 'menu' ? 'desplegable' : 'botonIcono', etiqueta, icono)}
      {...pista(explicacion)}
      ref={ref}
      className={`${estilo} ${className}`}
      style={color ? { color } : undefined}
      disabled={deshabilitado || !alPresionar}
      tabIndex={sinTab ? -1 : undefined}
      aria-label={etiqueta}
      aria-pressed={encendido}
      aria-haspopup={abre}
      aria-busy={ocupado || undefined}
      aria-disabled={ocupado || undefined}
      onClick={() => {
        if (!ocupado) void presionar()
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
