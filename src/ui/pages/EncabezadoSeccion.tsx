import { styled } from '@mui/material/styles'
import type { ReactNode } from 'react'
import { Icono } from '../text/Icono'
import { iconoPorTitulo } from './iconoPorTitulo'

const Fila = styled('div')(({ theme: { palette } }) => ({
  display: 'flex',
  alignItems: 'center',
  gap: 10,
  minHeight: 24,
  '& > .icono': { color: palette.primary.main },
  '&:has(p) > .icono': { alignSelf: 'start', marginTop: 1 },
  '& .textos': { flex: '1 1 0', minWidth: 0 },
  // An explanation is no column of single words beside a button.
  '&:has(p)': { flexWrap: 'wrap' },
  '&:has(p) .textos': { flexBasis: 170 },
  '& h2': { margin: 0, fontSize: 15, fontWeight: 700, lineHeight: 1.3 },
  '& p': { margin: 0, fontSize: 13, lineHeight: 1.35, color: palette.text.secondary },
}))

interface PropsSeccion {
  titulo?: string
  subtitulo?: string
  /** Where missing, the title's own. */
  icono?: string
  /** At its end, for instance a switch or a button. */
  accesorio?: ReactNode
}

/** Icon, title and explanation at the head of a section. */
export function EncabezadoSeccion({ titulo = '', subtitulo = '', icono, accesorio }: PropsSeccion) {
  return (
    <Fila>
      <Icono nombre={icono ?? iconoPorTitulo(titulo)} tamano={18} />
      <div className="textos">
        {titulo.trim() && <h2>{titulo}</h2>}
        {subtitulo.trim() && <p>{subtitulo}</p>}
      </div>
      {accesorio}
    </Fila>
  )
}
