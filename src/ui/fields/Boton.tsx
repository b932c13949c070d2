import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { pista } from '../pistas'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'
import { useOcupado } from './useOcupado'

interface PropsBoton {
  etiqueta: string
  /** Its tooltip, where there is more to say. */
  explicacion?: string
  icono?: string
  /** In place of an icon: a mark that people know by its colours. */
  dibujo?: ReactNode
  /** May answer a promise: the button is busy until it ends. Missing: shown disabled. */
  alPresionar?: () => unknown
  variante?: 'relleno' | 'tonal' | 'contorno' | 'texto'
  /** Takes something away for good: in the colour of errors. */
  destructivo?: boolean
  ocupado?: boolean
  deshabilitado?: boolean
  /** As wide as its surroundings. */
  ancho?: boolean
  /** Sends the form it stands in. */
  enviar?: boolean
  autoFocus?: boolean
  /** After the label, for instance a counter. */
  final?: ReactNode
  /** Where it stands on a colour of its own. */
  color?: string
}

const VARIANTES = { relleno: 'contained', tonal: 'contained', contorno: 'outlined', texto: 'text' } as const

const Base = styled(Button)(
  porTema(({ palette }) => ({
    '&.tonal:enabled': {
      backgroundColor: palette.marca.suave,
      color: palette.marca.enSuave,
      '&:hover': { filter: 'brightness(0.96)' },
    },
    '&[aria-busy=true]': { cursor: 'progress' },
    '&.gira .rotulo': { opacity: 0 },
    '&.gira > .giro': { position: 'absolute' },
  })),
)

/** The one button with a word on it. */
export function Boton({
  etiqueta,
  explicacion,
  icono,
  dibujo = icono && <Icono nombre={icono} tamano={20} />,
  alPresionar,
  variante = 'contorno',
  destructivo,
  ocupado: ocupadoFuera,
  deshabilitado,
  ancho,
  enviar,
  autoFocus,
  final,
  color,
}: PropsBoton) {
  const [enCurso, presionar] = useOcupado(alPresionar)
  const ocupado = ocupadoFuera || enCurso
  const giro = ocupado && (
    <CircularProgress size={dibujo ? 18 : 16} thickness={5} color="inherit" aria-hidden className="giro" />
  )
  return (
    <Base
      {...marca(variante === 'relleno' ? 'botonPrimario' : 'boton', etiqueta, icono)}
      {...(explicacion && pista(explicacion))}
      type={enviar ? 'submit' : 'button'}
      variant={VARIANTES[variante]}
      color={destructivo ? 'error' : 'primary'}
      className={`${variante === 'tonal' && !destructivo ? 'tonal' : ''}${ocupado && !dibujo ? ' gira' : ''}`}
      style={color ? { color } : undefined}
      fullWidth={ancho}
      disabled={deshabilitado || !(alPresionar || enviar)}
      // Not disabled while busy: whoever works with the keyboard keeps his place.
      aria-busy={ocupado || undefined}
      aria-disabled={ocupado || undefined}
      autoFocus={autoFocus}
      startIcon={dibujo && (giro || dibujo)}
      endIcon={final}
      onClick={evento => {
        if (ocupado) evento.preventDefault()
        else void presionar()
      }}
    >
      <span className="rotulo">{etiqueta}</span>
      {!dibujo && giro}
    </Base>
  )
}
