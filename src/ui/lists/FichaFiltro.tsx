import { styled } from '@mui/material/styles'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '../dialogs/intentar'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'

interface PropsFiltro {
  etiqueta: string
  activo: boolean
  alCambiar: (activo: boolean) => unknown
  icono?: string
  /** Its sign has the colour of how urgent it is. */
  tono?: 'normal' | 'aviso' | 'error'
  /** How many records it would show. */
  cuenta?: number
  deshabilitado?: boolean
  /** It is there only while it is on: a press takes it away. */
  seQuita?: boolean
  /** For whoever waits over it. */
  explicacion?: string
}

/** What a chip looks like. */
export const Ficha = styled('button')(
  porTema(({ palette }) => ({
    display: 'inline-flex',
    alignItems: 'center',
    gap: 5,
    height: 32,
    // A long one is cut, and not what stands at its end to take it away.
    maxWidth: '100%',
    padding: '0 11px',
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 16,
    background: palette.background.paper,
    color: palette.text.primary,
    fontSize: 13,
    fontWeight: 500,
    whiteSpace: 'nowrap',
    '@media (pointer: coarse)': { height: 40, padding: '0 13px', fontSize: 14, borderRadius: 20 },
    '@media (hover: hover)': { '&:hover': { borderColor: palette.marca.acento } },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
    '&.activa': {
      background: palette.marca.suave,
      borderColor: palette.marca.acento,
      color: palette.marca.enSuave,
      fontWeight: 700,
    },
    '&:disabled': { color: palette.text.disabled, cursor: 'default' },
    '&.aviso .icono': { color: palette.warning.main },
    '&.error .icono': { color: palette.error.main },
    '& .rotulo': { overflow: 'hidden', textOverflow: 'ellipsis' },
    '& .cuenta': { fontVariantNumeric: 'tabular-nums', fontWeight: 400, opacity: 0.85 },
  })),
)

const enMiles = new Intl.NumberFormat('es-MX')

/** A filter that is on or off, as a chip. */
export function FichaFiltro({
  etiqueta,
  activo,
  alCambiar,
  icono,
  tono = 'normal',
  cuenta,
  deshabilitado,
  seQuita,
  explicacion,
}: PropsFiltro) {
  return (
    <Ficha
      {...marca('interruptor', etiqueta, icono)}
      type="button"
      title={explicacion}
      aria-pressed={seQuita ? undefined : activo}
      aria-label={seQuita ? `Quitar ${etiqueta}` : undefined}
      className={activo ? `activa ${tono}` : tono}
      disabled={deshabilitado}
      onClick={() => void intentar(alCambiar, !activo)}
    >
      {icono && <Icono nombre={icono} tamano={16} />}
      <span className="rotulo">{etiqueta}</span>
      {cuenta !== undefined && <span className="cuenta">{enMiles.format(cuenta)}</span>}
      {seQuita && <Icono nombre="close" tamano={18} />}
    </Ficha>
  )
}
