import Card from '@mui/material/Card'
import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { cuerpoSeccion } from './cuerpoSeccion'
import { EncabezadoSeccion } from './EncabezadoSeccion'

interface PropsSeccion {
  titulo: string
  subtitulo?: string
  icono?: string
  /** At the end of its head, for instance a switch. */
  accesorio?: ReactNode
  children?: ReactNode
}

const Marco = styled(Card)({
  ...cuerpoSeccion,
  padding: 16,
  overflow: 'visible',
  '& > .MuiButton-root:not(.MuiButton-fullWidth)': { alignSelf: 'start' },
}) as typeof Card

/** A card with a head and the settings that belong together. */
export function Seccion({ children, ...cabeza }: PropsSeccion) {
  return (
    <Marco component="section">
      <EncabezadoSeccion {...cabeza} />
      {children}
    </Marco>
  )
}
