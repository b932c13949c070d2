/*
 * Draws a row of tabs for the open tickets, with a button for a new one at its end. The sale
 * controller holds all the state: a press calls cambiarPestana, and the new current document comes
 * back through caja.indice and caja.actual. An effect then brings the chosen tab into view.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { formatearDinero } from '#ui/text/formato'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'
import type { ControladorVenta } from '../ControladorVenta'

/**
 * The row scrolls sideways without a visible bar. Tabs don't shrink, so many tickets run over the
 * edge instead of being squeezed until nobody can read them; a long title is cut at 166 px.
 */
const Marco = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: 6,
  overflowX: 'auto',
  scrollbarWidth: 'none',
  flexShrink: 0,
  '& .pestanas': { display: 'flex', gap: 6 },
  '& .pestana': {
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    flexShrink: 0,
    minHeight: 44,
    padding: '4px 14px 4px 10px',
    borderRadius: 12,
    border: `1px solid ${palette.marca.contorno}`,
    backgroundColor: palette.marca.campo,
    color: palette.text.secondary,
    fontSize: 13.5,
    fontWeight: 600,
    textAlign: 'start',
  },
  '& .pestana[aria-selected=true]': {
    backgroundColor: palette.marca.suave,
    color: palette.marca.enSuave,
    borderColor: palette.marca.acento,
    fontWeight: 700,
  },
  '& .pestana span:last-of-type': { minWidth: 0 },
  '& .titulo': {
    display: 'block',
    maxWidth: 166,
    ...enUnRenglon,
  },
  '& small': { display: 'block', fontSize: 13, fontWeight: 500, whiteSpace: 'nowrap' },
}))

/** The open documents: one customer goes for his wallet, the next one is served. */
export const BarraPestanas = observer(({ caja }: { caja: ControladorVenta }) => {
  // The key of the document, not its place, drives the effect below. If the first ticket goes and
  // the next one moves up to place 0, the index stays the same but the key doesn't.
  const { clave } = caja.actual
  // One ref serves the whole row, as just the chosen tab gets it. React moves it to the new tab
  // before the effect runs, so the effect finds the right button.
  const elegida = useRef<HTMLButtonElement>(null)
  // On a phone the third one already lies outside, and nobody would know whose articles these are.
  useEffect(() => {
    // With 'nearest' a tab that is fully in view stays where it is, and the page doesn't jump.
    if (clave) elegida.current?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [clave])
  return (
    <Marco>
      <div className="pestanas" role="tablist" aria-label="Tickets abiertos">
        {caja.pestanas.map((pestana, i) => {
          // titulos runs parallel to pestanas: the same index must mean the same ticket in both,
          // and a title must exist for each tab.
          const titulo = caja.titulos[i]!
          // Counts lines, not pieces: one line with a quantity of 5 is shown as 1 art(s).
          const cuantos = pestana.lineas.length
          return (
            <button
              key={pestana.clave}
              ref={i === caja.indice ? elegida : undefined}
              type="button"
              role="tab"
              aria-selected={i === caja.indice}
              className="pestana"
              onClick={() => caja.cambiarPestana(i)}
              {...marca('boton', titulo)}
            >
              <Icono
                nombre={pestana.notaCredito ? 'credit_score_outlined' : 'receipt_long_outlined'}
                tamano={20}
              />
              <span>
                <span className="titulo">{titulo}</span>
                <small>
                  {cuantos > 0
                    ? `${cuantos} art(s) · ${formatearDinero(pestana.totales.total)}`
                    : 'Ticket vacío'}
                </small>
              </span>
            </button>
          )
        })}
      </div>
      <BotonIcono icono="add" etiqueta="Nuevo ticket" alPresionar={caja.nuevaPestana} />
    </Marco>
  )
})
