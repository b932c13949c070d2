/*
 * Draws the round cart button with a badge for the number of pieces, and makes it move when
 * something is added. The caller passes a signal; a new value remounts the inner button, which
 * restarts its CSS glow, while the span around it stays mounted and is scaled from an effect. The
 * value of the first render is remembered, so that a cart that merely appears stays still.
 */
import { keyframes, styled } from '@mui/material/styles'
import { useEffect, useRef } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { intentar } from '#ui/dialogs/intentar'
import { contar } from '#ui/lists/NombreRegistros'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'

/** What the badge of a cart says: nothing for an empty one, and no more than "99+". */
export const etiquetaPiezas = (piezas: number) => (piezas <= 0 ? '' : piezas < 100 ? String(piezas) : '99+')

/**
 * With no 0% or 100% step, the glow starts from and returns to the button's own colours and
 * shadow.
 */
const brillar = keyframes`
  35% { background-color: var(--brillo); color: var(--tinta); box-shadow: 0 8px 20px #00000042 }
`

const Boton = styled('button')(({ theme: { palette } }) => ({
  '--brillo': palette.marca.acento,
  '--tinta': palette.primary.contrastText,
  position: 'relative',
  display: 'grid',
  placeItems: 'center',
  flexShrink: 0,
  padding: 0,
  borderRadius: '50%',
  backgroundColor: palette.marca.suave,
  color: palette.marca.enSuave,
  boxShadow: '0 3px 8px #00000042',
  '&.vacio': { backgroundColor: 'transparent', color: palette.text.secondary, boxShadow: 'none' },
  '&.salta': { animation: `${brillar} 480ms cubic-bezier(0.42, 0, 0.58, 1)` },
  '& .piezas': {
    position: 'absolute',
    top: -4,
    right: -4,
    minWidth: 20,
    padding: '2px 5px',
    borderRadius: 10,
    fontSize: 11.5,
    fontWeight: 700,
    lineHeight: '16px',
    backgroundColor: palette.error.main,
    color: palette.error.contrastText,
  },
}))

interface PropsCarrito {
  /**
   * May be below zero; the button then shows an empty cart.
   */
  piezas: number
  /** Changes with every addition: the button then bumps. */
  senal?: number
  alPresionar: () => unknown
  tamano?: number
}

/** The cart, with how much is in it. */
export function BotonCarrito({ piezas, senal = 0, alPresionar, tamano = 48 }: PropsCarrito) {
  const caja = useRef<HTMLSpanElement>(null)
  // Kept from the first render on: a button mounted with 3 stays still at 3 and bumps at 4.
  const primera = useRef(senal)
  useEffect(() => {
    if (senal === primera.current) return
    // Lasts 480 ms like the glow, so both end together. It runs on the span because the button is
    // replaced when the signal changes.
    caja.current?.animate(
      [
        { scale: 1, offset: 0 },
        { scale: 1.2, offset: 0.3 },
        { scale: 0.94, offset: 0.55 },
        { scale: 1, offset: 1 },
      ],
      { duration: 480, easing: 'cubic-bezier(0, 0, 0.58, 1)' },
    )
  }, [senal])
  // With -2 pieces this gives 0: no badge, the muted style and the label of an empty cart.
  const cuantas = Math.max(piezas, 0)
  const etiqueta = etiquetaPiezas(cuantas)
  return (
    <span ref={caja} style={{ display: 'inline-flex' }}>
      <Boton
        // A new one starts its glow from the beginning.
        key={senal}
        type="button"
        className={cuantas === 0 ? 'vacio' : senal === primera.current ? undefined : 'salta'}
        style={{ width: tamano, height: tamano }}
        {...pista(cuantas === 0 ? 'Carrito vacío' : 'Carrito')}
        aria-label={cuantas === 0 ? 'Carrito vacío' : `Carrito: ${contar(cuantas, ['pieza', 'piezas'])}`}
        onClick={() => void intentar(alPresionar)}
        {...marca('botonIcono', 'Carrito', 'shopping_cart_outlined')}
      >
        <Icono nombre="shopping_cart_outlined" />
        {etiqueta && <span className="piezas">{etiqueta}</span>}
      </Boton>
    </span>
  )
}
