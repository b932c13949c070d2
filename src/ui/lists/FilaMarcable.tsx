/*
 * Draws the row as a `label`, so the browser itself passes a press on icon, text or gap to the
 * first control inside, without a click handler here. The caller puts that control in `inicio` or
 * `final`.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { porTema } from '../porTema'
import { Icono } from '../text/Icono'

interface PropsFila {
  etiqueta: string
  detalle?: ReactNode
  icono?: string
  /**
   * Changes only colour and cursor: whoever passes the control has to disable it too, or a press
   * on the row still reaches it.
   */
  deshabilitada?: boolean
  inicio?: ReactNode
  final?: ReactNode
}

const Fila = styled('label')(
  porTema(({ palette, typography }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    minHeight: 40,
    '@media (pointer: coarse)': { minHeight: 48 },
    padding: '4px 0',
    cursor: 'pointer',
    '&.deshabilitada': { cursor: 'default', color: palette.text.disabled },
    '& .icono': { color: palette.text.secondary },
    '& .texto': { flex: 1, minWidth: 0 },
    '& .detalle': { ...typography.caption, fontSize: 13, display: 'block', marginTop: 2 },
  })),
)

/** A row whose whole surface belongs to the box or switch in it. */
export function FilaMarcable({ etiqueta, detalle, icono, deshabilitada, inicio, final }: PropsFila) {
  return (
    <Fila className={deshabilitada ? 'fila-seccion deshabilitada' : 'fila-seccion'}>
      {inicio}
      {icono && <Icono nombre={icono} tamano={22} />}
      <span className="texto">
        {etiqueta}
        {detalle && <span className="detalle">{detalle}</span>}
      </span>
      {final}
    </Fila>
  )
}
