/*
 * Draws the letters to type over the controls, and a line of help at the foot. The state lives in
 * `modoTeclas`: the layer is mounted while that is active, draws what is still in `posibles`, and
 * calls `salir` as soon as the page moves or changes. Unmounting then takes the listeners away and
 * clears up the buttons.
 */
import { styled } from '@mui/material/styles'
import { reaction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { createPortal } from 'react-dom'
import { modoTeclas } from '#nav/keyboard/ModoTeclas'
import { ALTO_INSIGNIA, colocarInsignias } from '#nav/keyboard/pistasTeclado'
import { navegador } from '#nav/routes/navegador'
import { recogerBotones } from './alternarLetras'

const Capa = styled('div')({
  position: 'fixed',
  inset: 0,
  zIndex: 1700,
  '& .aviso': {
    position: 'absolute',
    // Not at the top: there stand the words whose button one is after.
    bottom: 62,
    left: '50%',
    translate: '-50%',
    padding: '7px 16px',
    borderRadius: 20,
    background: '#082545',
    color: '#fff',
    fontSize: 13,
    fontWeight: 500,
    whiteSpace: 'nowrap',
    boxShadow: '0 4px 14px #0006',
  },
  '& kbd': {
    position: 'absolute',
    minWidth: 24,
    height: ALTO_INSIGNIA,
    padding: '0 5px',
    borderRadius: 5,
    background: '#ffd54a',
    color: '#1d1600',
    font: `700 13px/${ALTO_INSIGNIA}px Roboto, sans-serif`,
    textAlign: 'center',
    boxShadow: '0 0 0 1px #6b5300, 0 2px 5px #0006',
  },
  '& .escritas': { opacity: 0.45 },
})

/**
 * The badges have fixed places in the window, so after any of these they could stand over the
 * wrong control.
 */
const QUE_LO_CIERRA = ['scroll', 'wheel', 'resize', 'pointerdown'] as const

/** The letters over the controls, for as long as nothing moves under them. */
const Letras = observer(() => {
  const { letras, posibles } = modoTeclas
  useEffect(() => {
    const { salir } = modoTeclas
    // Scrolling inside an element doesn't bubble up to the window; only the capture phase brings
    // it here. Removal has to name the same function and phase.
    for (const evento of QUE_LO_CIERRA) window.addEventListener(evento, salir, true)
    // A reaction doesn't run at the start, so opening the layer doesn't close it at once.
    const soltar = reaction(() => [navegador.tope, navegador.rutaActual], salir)
    return () => {
      soltar()
      recogerBotones()
      for (const evento of QUE_LO_CIERRA) window.removeEventListener(evento, salir, true)
    }
  }, [])
  return (
    <Capa>
      <div className="aviso" role="status">
        {letras
          ? `Modo teclas (${letras}…): escribe la siguiente letra · Esc cancelar`
          : 'Modo teclas (F8): escribe la letra del control · Esc cancelar'}
      </div>
      {colocarInsignias(posibles, innerWidth, innerHeight).map(({ codigo, x, y }) => (
        <kbd key={codigo} style={{ left: x, top: y }}>
          <span className="escritas">{letras}</span>
          {codigo.slice(letras.length)}
        </kbd>
      ))}
    </Capa>
  )
})

export const CapaModoTeclas = observer(() => modoTeclas.activo && createPortal(<Letras />, document.body))
