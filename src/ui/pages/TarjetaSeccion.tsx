import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { Icono } from '../text/Icono'
import { enUnRenglon } from '../text/recorte'

interface PropsTarjeta {
  icono: string
  titulo?: string
  /** At the end of its head, for instance a button or a count. */
  accesorio?: ReactNode
  /** In place of rows. */
  cuerpo?: ReactNode
  /** Rows, with a line between two of them. */
  children?: ReactNode
}

const Marco = styled(Card)(({ theme: { palette } }) => ({
  flexShrink: 0,
  '& .cabeza': {
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    minHeight: 42,
    padding: '4px 8px 4px 16px',
    borderBottom: `1px solid ${palette.divider}`,
  },
  '& .cabeza > .icono': { color: palette.primary.main },
  '& h2': {
    flex: '1 1 0',
    margin: 0,
    fontSize: 15,
    fontWeight: 700,
    ...enUnRenglon,
  },
  '& .filas > *': { position: 'relative', paddingLeft: 16, paddingRight: 16 },
  '& .filas > * + *::before': {
    content: '""',
    position: 'absolute',
    top: 0,
    left: 42,
    right: 16,
    borderTop: `1px solid ${palette.divider}`,
  },
})) as typeof Card

/** A card that groups labelled rows. */
export const TarjetaSeccion = ({ icono, titulo = '', accesorio, cuerpo, children }: PropsTarjeta) => (
  <Marco component="section">
    <div className="cabeza">
      <Icono nombre={icono} tamano={18} />
      <h2>{titulo}</h2>
      {accesorio}
    </div>
    {cuerpo ?? <div className="filas">{children}</div>}
  </Marco>
)
