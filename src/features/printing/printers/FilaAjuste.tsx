/*
 * Lays out one setting as a wrapping flex row: the title with its optional small detail first,
 * then whatever control is passed as children. Without a detail, or with an empty one, no second
 * line is drawn.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'

export const Nota = styled('p')(({ theme: { palette } }) => ({
  margin: 0,
  fontSize: 13,
  color: palette.text.secondary,
}))

/**
 * The minimum width reaches a radio group only as a direct child of the row, so a control wrapped
 * in another element doesn't get it.
 */
const Fila = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  justifyContent: 'space-between',
  gap: 12,
  flexWrap: 'wrap',
  '& > [role=radiogroup]': { minWidth: 150 },
  '& small': { display: 'block', fontSize: 13, color: palette.text.secondary },
}))

/** A setting whose control stands beside its name. */
export const FilaAjuste = ({
  titulo,
  detalle,
  children,
}: {
  titulo: string
  detalle?: string
  children: ReactNode
}) => (
  <Fila>
    <span>
      {titulo}
      {detalle && <small>{detalle}</small>}
    </span>
    {children}
  </Fila>
)
