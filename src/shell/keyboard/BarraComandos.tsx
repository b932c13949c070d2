import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useLayoutEffect } from 'react'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { ALTO_BARRA } from '#shell/bar/medidasBarra'
import { DE_ESCRITORIO, usePantallaAngosta } from '#ui/pantalla'
import { entradasBarra } from './entradasBarra'

const Barra = styled('nav')(({ theme: { palette } }) => ({
  display: 'flex',
  flexShrink: 0,
  gap: 2,
  height: 28,
  padding: '0 6px',
  overflowX: 'auto',
  scrollbarWidth: 'none',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.marca.barra,
  [DE_ESCRITORIO]: {
    flex: '1 1 0',
    height: ALTO_BARRA,
    padding: '0 0 0 10px',
    '& button': { height: ALTO_BARRA - 1 },
  },
  '& button': {
    display: 'flex',
    alignItems: 'center',
    gap: 5,
    flexShrink: 0,
    padding: '0 5px',
    border: 0,
    background: 'none',
    color: palette.text.secondary,
    font: 'inherit',
    fontSize: 13,
    cursor: 'pointer',
  },
  // The way to all of them stays in sight, however many there are.
  '& .ayuda': {
    position: 'sticky',
    right: 0,
    borderLeft: `1px solid ${palette.divider}`,
    background: palette.marca.barra,
  },
  '& button:hover': {
    color: palette.text.primary,
    background: `color-mix(in srgb, ${palette.text.primary} 6%, ${palette.marca.barra})`,
  },
  '& kbd': {
    padding: '0 4px',
    border: `1px solid ${palette.marca.contornoCampo}`,
    borderRadius: 4,
    color: palette.text.primary,
    font: '700 11px/1.4 Roboto, sans-serif',
  },
}))

/** The keys that work right now, at the foot of the screen. For the eye and the mouse: nobody has to tab through it. */
export const BarraComandos = observer(() => {
  const angosta = usePantallaAngosta()
  const entradas = teclado.habilitado && teclado.hayTeclado && !angosta ? entradasBarra() : undefined
  // Under a dialog the bar keeps its room, so that the page behind doesn't jump.
  const visible = entradas !== undefined && (entradas.length > 0 || teclado.hayEmergente)
  useLayoutEffect(() => {
    // What covers the page leaves it free.
    document.documentElement.style.setProperty('--alto-teclas', visible ? `${ALTO_BARRA}px` : '0px')
  }, [visible])
  if (!visible) return null
  return (
    <Barra
      aria-label="Teclas de esta pantalla"
      // A mouse has only one wheel.
      onWheel={({ currentTarget, deltaX, deltaY }) => {
        currentTarget.scrollLeft += deltaX || deltaY
      }}
    >
      {entradas.map(({ tecla, descripcion, accion }) => (
        <button
          key={tecla}
          className={tecla === 'F1' ? 'ayuda' : undefined}
          type="button"
          tabIndex={-1}
          // The cursor stays where it is.
          onMouseDown={evento => evento.preventDefault()}
          onClick={() => void accion()}
        >
          <kbd>{tecla}</kbd>
          {descripcion}
        </button>
      ))}
    </Barra>
  )
})
