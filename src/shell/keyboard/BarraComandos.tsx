import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useRef, useState } from 'react'
import { teclado } from '#nav/keyboard/ControladorTeclado'
import { ALTO_BARRA } from '#shell/bar/medidasBarra'
import { DE_ESCRITORIO, usePantallaAngosta } from '#ui/pantalla'
import { type EntradaBarra, entradasBarra } from './entradasBarra'

const Barra = styled('nav')(({ theme: { palette } }) => ({
  display: 'flex',
  flexShrink: 0,
  height: 28,
  padding: '0 6px',
  borderTop: `1px solid ${palette.divider}`,
  background: palette.marca.barra,
  // What doesn't fit goes to a second line, which nobody sees: no key is cut in two.
  '& .caben': { display: 'flex', flexWrap: 'wrap', gap: 2, minWidth: 0, overflow: 'hidden' },
  '& button': {
    display: 'flex',
    alignItems: 'center',
    gap: 5,
    flexShrink: 0,
    height: 27,
    padding: '0 5px',
    color: palette.text.secondary,
    fontSize: 13,
  },
  // On each page in the same place.
  '& .ayuda': { marginLeft: 'auto', paddingInline: 12, borderLeft: `1px solid ${palette.divider}` },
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
  [DE_ESCRITORIO]: {
    flex: '1 1 0',
    height: ALTO_BARRA,
    padding: '0 0 0 10px',
    '& button': { height: ALTO_BARRA - 1 },
  },
}))

const Tecla = ({ tecla, descripcion, accion, clase }: EntradaBarra & { clase?: string }) => (
  <button
    className={clase}
    type="button"
    tabIndex={-1}
    // The cursor stays where it is.
    onMouseDown={evento => evento.preventDefault()}
    onClick={() => void accion()}
  >
    <kbd>{tecla}</kbd>
    {descripcion}
  </button>
)

/** Whether the keys that are in `caben` need more than one line. */
function useFaltan(visibles: string): [boolean, React.RefObject<HTMLDivElement | null>] {
  const caben = useRef<HTMLDivElement>(null)
  const [faltan, setFaltan] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: other keys take another room
  useLayoutEffect(() => {
    const marco = caben.current
    if (!marco) return
    const medir = () => setFaltan(marco.scrollHeight > marco.clientHeight + 1)
    const vigia = new ResizeObserver(medir)
    vigia.observe(marco)
    medir()
    return () => vigia.disconnect()
  }, [visibles])
  return [faltan, caben]
}

/**
 * The keys that work right now, at the foot of the screen, as many as there is room for; F1 leads to all. For the eye and the mouse:
 * nobody has to tab through it.
 */
export const BarraComandos = observer(() => {
  const angosta = usePantallaAngosta()
  const entradas = teclado.habilitado && teclado.hayTeclado && !angosta ? entradasBarra() : undefined
  // Under a dialog the bar keeps its room, so that the page behind doesn't jump.
  const visible = entradas !== undefined && (entradas.length > 0 || teclado.hayEmergente)
  useLayoutEffect(() => {
    // What covers the page leaves it free.
    document.documentElement.style.setProperty('--alto-teclas', visible ? `${ALTO_BARRA}px` : '0px')
  }, [visible])
  const [faltan, caben] = useFaltan(entradas?.map(({ descripcion }) => descripcion).join() ?? '')
  if (!visible) return null
  const ayuda = entradas.find(({ tecla }) => tecla === 'F1')
  return (
    <Barra aria-label="Teclas de esta pantalla">
      <div ref={caben} className="caben">
        {entradas.map(entrada => entrada !== ayuda && <Tecla key={entrada.tecla} {...entrada} />)}
      </div>
      {ayuda && <Tecla {...ayuda} clase="ayuda" descripcion={faltan ? 'Más teclas' : ayuda.descripcion} />}
    </Barra>
  )
})
