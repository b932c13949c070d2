/*
 * Shows a few options as joined segments of which one is chosen. Underneath are native radio
 * buttons, so the browser takes care of arrow keys and focus, and the styles read their state from
 * the DOM. The choice is the parent's: a change goes through `intentar` to `alCambiar`, and the
 * mark moves once `valor` comes back changed.
 */
import { styled } from '@mui/material/styles'
import { useId } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '../dialogs/intentar'
import { RADIO_CONTROL, RADIO_TARJETA } from '../temas'
import { Icono } from '../text/Icono'

interface PropsSegmentos<V> {
  /** What is chosen: read out, and shown over them `conRotulo`, where their own words don't say it. */
  etiqueta: string
  /**
   * The label is read out either way; this only decides whether it is also seen.
   */
  conRotulo?: boolean
  valor: V
  /**
   * `valor` serves as the key of each segment too, so it must not occur twice.
   */
  opciones: readonly { valor: V; etiqueta: string; icono?: string; deshabilitada?: boolean }[]
  alCambiar: (valor: V) => unknown
  deshabilitado?: boolean
}

/**
 * Each input is transparent and lies over its whole label, which has to stay `position: relative`
 * for that. Hiding it with `display: none` would take it out of reach of the keyboard. What is
 * checked, disabled or focused shows on the label through `:has()`.
 */
const Grupo = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  // With large letters on a phone not even single words fit beside each other.
  '@media (max-width: 319.95px)': { flexWrap: 'wrap' },
  padding: 3,
  gap: 3,
  borderRadius: RADIO_TARJETA,
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.marca.campo,
  '& label': {
    position: 'relative',
    flex: '1 1 0',
    display: 'flex',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 38,
    padding: '0 10px',
    borderRadius: RADIO_CONTROL - 2,
    fontSize: 14,
    lineHeight: 1.2,
    textAlign: 'center',
    cursor: 'pointer',
    '@media (pointer: coarse)': { minHeight: 44 },
    '&:has(:checked)':
      palette.mode === 'dark'
        ? { background: palette.marca.suave, color: palette.marca.enSuave, fontWeight: 700 }
        : {
            background: palette.marca.entrada,
            boxShadow: '0 1px 3px #0b253a33',
            color: palette.primary.main,
            fontWeight: 700,
          },
    '&:has(:disabled)': { cursor: 'default', color: palette.text.disabled },
    '&:has(:focus-visible)': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
  },
  '& input': { position: 'absolute', opacity: 0, inset: 0, margin: 0, cursor: 'inherit' },
}))

const Rotulo = styled('span')(({ theme: { palette } }) => ({
  display: 'block',
  marginBottom: 4,
  fontSize: 13,
  fontWeight: 600,
  lineHeight: 1.3,
  color: palette.text.secondary,
}))

/** One of two or three, side by side. */
export function SelectorSegmentos<V extends string | number>({
  etiqueta,
  conRotulo,
  valor,
  opciones,
  alCambiar,
  deshabilitado,
}: PropsSegmentos<V>) {
  // Radio buttons with the same name exclude each other, so every selector on a page needs a name
  // of its own.
  const nombre = useId()
  const grupo = (
    <Grupo role="radiogroup" aria-label={etiqueta}>
      {opciones.map(opcion => (
        <label key={opcion.valor}>
          <input
            type="radio"
            name={nombre}
            checked={opcion.valor === valor}
            disabled={deshabilitado || opcion.deshabilitada}
            onChange={() => void intentar(alCambiar, opcion.valor)}
            {...marca('casilla', `${etiqueta}: ${opcion.etiqueta}`, opcion.icono)}
          />
          {opcion.icono && <Icono nombre={opcion.icono} tamano={18} />}
          {opcion.etiqueta}
        </label>
      ))}
    </Grupo>
  )
  if (!conRotulo) return grupo
  // The visible label is hidden from screen readers because the group already carries the same
  // words in `aria-label`.
  return (
    <div>
      <Rotulo aria-hidden>{etiqueta}</Rotulo>
      {grupo}
    </div>
  )
}
