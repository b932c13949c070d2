/*
 * Draws one line of status: a sign, a bold title and a quieter detail beside it. The tone becomes
 * the class of the root element, and the styles there take the colours from it.
 */
import { styled } from '@mui/material/styles'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'

/**
 * Of the three tones only mal colours the title too; bien and falta colour just the sign.
 */
const Estado = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 12,
    '& b': { display: 'block', fontSize: 17, lineHeight: 1.3 },
    '& .detalle': { fontSize: 14, color: palette.text.secondary },
    '& .signo': { display: 'flex', flexShrink: 0 },
    '&.mal b': { color: palette.error.main },
    '&.bien .signo': { color: palette.success.main },
    '&.falta .signo': { color: palette.warning.main },
    '&.mal .signo': { color: palette.error.main },
  })),
)

interface PropsEstado {
  tono: 'bien' | 'falta' | 'mal'
  icono: string
  titulo: string
  detalle: string
}

/** How something stands, in a few words and a sign. */
export const LineaEstado = ({ tono, icono, titulo, detalle }: PropsEstado) => (
  <Estado className={tono} role="status">
    <span className="signo">
      <Icono nombre={icono} tamano={30} />
    </span>
    <div>
      <b>{titulo}</b>
      <span className="detalle">{detalle}</span>
    </div>
  </Estado>
)
