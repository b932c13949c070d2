/*
 * Draws one button of the bottom bar: a sign with an optional badge, and its word below it or, in
 * the flatter layouts, beside it. The component holds no state; it turns its props into attributes
 * and a class, and the styles pick the look from those and from the screen. Presses and menu
 * requests go straight back to the caller.
 */
import { styled } from '@mui/material/styles'
import type { MouseEvent } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { ACOSTADO, DE_ESCRITORIO } from '#ui/pantalla'
import { pista as conPista } from '#ui/pistas'
import { RADIO_CONTROL, velo } from '#ui/temas'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'

interface PropsBoton {
  etiqueta: string
  pista: string
  /**
   * Drawn as given: a caller that wants another sign for the current place has to pass it itself.
   */
  icono: string
  /** This is where the user is. */
  actual?: boolean
  /**
   * What it returns, a promise included, is dropped, so the caller deals with its own failures.
   */
  alPresionar: () => unknown
  /** Right click, or a finger that rests. */
  alPedirMenu?: (x: number, y: number) => void
  /** The key that does the same. */
  tecla?: string
  /**
   * Finished text, not a number; an empty string draws no badge.
   */
  insignia?: string
  /** Where words and keys share one row, its sign has to do. */
  soloSigno?: boolean
}

/**
 * The order counts, as later rules win over equally specific ones: the desktop block follows the
 * general hover and current rules to move their background from the pill to the whole button. It
 * names the pill in all three states because a plain `.pildora` would lose to the hover and
 * current selectors.
 */
const Boton = styled('button')(({ theme: { palette } }) => ({
  display: 'flex',
  flexDirection: 'column',
  alignItems: 'center',
  justifyContent: 'center',
  gap: 3,
  minWidth: 0,
  height: '100%',
  padding: 0,
  color: palette.text.secondary,
  fontSize: 13,
  fontWeight: 500,
  // Five of them and a cart have 66 px each on a phone.
  letterSpacing: -0.2,
  lineHeight: 1.15,
  touchAction: 'manipulation',
  userSelect: 'none',
  WebkitTouchCallout: 'none',
  '& .pildora': {
    position: 'relative',
    display: 'grid',
    padding: '3px 14px',
    borderRadius: 16,
    border: '1px solid transparent',
    transition: 'background-color 160ms, border-color 160ms',
  },
  '& .letrero': { maxWidth: '100%', ...enUnRenglon },
  '& .insignia': {
    position: 'absolute',
    top: -2,
    right: 4,
    minWidth: 16,
    padding: '0 4px',
    borderRadius: 8,
    background: palette.primary.main,
    color: palette.primary.contrastText,
    fontSize: 10,
    fontWeight: 700,
    lineHeight: '16px',
  },
  '@media (hover: hover)': { '&:hover .pildora': { background: palette.action.hover } },
  '&[aria-current]': { color: palette.primary.main, fontWeight: 700 },
  '&[aria-current] .pildora': {
    background: velo(palette.marca.acento, 0.16),
    borderColor: velo(palette.marca.acento, palette.mode === 'dark' ? 0.35 : 0.24),
  },
  [ACOSTADO]: { flexDirection: 'row', gap: 0, '& .pildora': { padding: '3px 7px' } },
  [DE_ESCRITORIO]: {
    flexDirection: 'row',
    gap: 7,
    height: 34,
    padding: '0 9px',
    letterSpacing: 0,
    borderRadius: RADIO_CONTROL,
    fontWeight: 600,
    '& .pildora, &:hover .pildora, &[aria-current] .pildora': { padding: 0, border: 0, background: 'none' },
    '&:hover': { background: palette.action.hover },
    '&[aria-current]': { background: velo(palette.marca.acento, 0.14) },
    '& .insignia': { top: -6, right: -6 },
    '&.sin-letrero .letrero': { display: 'none' },
    '&:focus-visible': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: -1 },
    '&:focus-visible .pildora': { outline: 'none' },
  },
  '&:focus-visible': { outline: 'none' },
  '&:focus-visible .pildora': { outline: `2px solid ${palette.marca.acento}`, outlineOffset: 1 },
}))

/** One place of the bottom bar. */
export function BotonSeccion({
  etiqueta,
  pista,
  icono,
  actual,
  alPresionar,
  alPedirMenu,
  tecla,
  insignia,
  soloSigno,
}: PropsBoton) {
  const pedirMenu = (evento: MouseEvent<HTMLElement>) => {
    // Leaves before preventDefault, so a button without a menu of its own keeps the browser's.
    if (!alPedirMenu) return
    evento.preventDefault()
    // Asked for by key it has no place of its own.
    const { left, top } = evento.currentTarget.getBoundingClientRect()
    // Each axis falls back by itself when it is 0: a request at 0, 0 on a button whose corner is
    // at 120, 700 opens the menu at 120, 700.
    alPedirMenu(evento.clientX || left, evento.clientY || top)
  }
  // When not current, `aria-current` has to be left out altogether: the styles ask only whether it
  // is there, so even "false" would light the button up. The key is spelled as ARIA wants it:
  // "Ctrl+1" becomes "Control+1".
  return (
    <Boton
      type="button"
      {...marca('boton', etiqueta, icono)}
      {...conPista(pista)}
      className={soloSigno ? 'sin-letrero' : undefined}
      // Its sign may stand alone.
      aria-label={etiqueta}
      aria-current={actual ? 'page' : undefined}
      aria-keyshortcuts={tecla?.replace('Ctrl', 'Control')}
      aria-haspopup={alPedirMenu ? 'menu' : undefined}
      onClick={() => void alPresionar()}
      onContextMenu={pedirMenu}
    >
      <span className="pildora">
        <Icono nombre={icono} tamano={21} />
        {insignia && <span className="insignia">{insignia}</span>}
      </span>
      <span className="letrero">{etiqueta}</span>
    </Boton>
  )
}
