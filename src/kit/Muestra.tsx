/*
 * Puts a heading over its children and lays them out in a wrapping row, or in equal columns when
 * columnas is set.
 */
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'

/**
 * The rule for columnas has one class more and so overrides the flex display, while the gap of 16
 * still applies. Columns are at least 260 pixels wide and share what is left over.
 */
const Marco = styled('section')(({ theme: { palette } }) => ({
  marginBottom: 28,
  '& > h2': { margin: '0 0 10px', fontSize: 13, fontWeight: 600, color: palette.text.secondary },
  '& > div': { display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: 16 },
  '&.columnas > div': { display: 'grid', gridTemplateColumns: 'repeat(auto-fill, minmax(260px, 1fr))' },
}))

/** A piece under its name. */
export function Muestra({
  titulo,
  columnas,
  children,
}: {
  titulo: string
  columnas?: boolean
  children: ReactNode
}) {
  return (
    <Marco className={columnas ? 'columnas' : ''}>
      <h2>{titulo}</h2>
      <div>{children}</div>
    </Marco>
  )
}
