/*
 * Draws a text in an outlined pill; `activa` only adds a class, which swaps in the filled look.
 */
import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { enUnRenglon } from './recorte'

/**
 * The active pill keeps its border and makes it transparent: without one it would be 2px lower
 * than its neighbours.
 */
const Pildora = styled('span')(
  porTema(({ palette }) => ({
    display: 'inline-block',
    maxWidth: '100%',
    padding: '4px 10px',
    borderRadius: 20,
    border: `1px solid ${palette.marca.contorno}`,
    background: palette.marca.campo,
    color: palette.text.secondary,
    fontSize: 13,
    fontWeight: 500,
    lineHeight: 1.2,
    ...enUnRenglon,
    '&.activa': {
      borderColor: 'transparent',
      background: palette.marca.suave,
      color: palette.marca.enSuave,
      fontWeight: 600,
    },
  })),
)

/** A state in one word. */
export const EtiquetaEstado = ({ texto, activa }: { texto: string; activa?: boolean }) => (
  <Pildora className={activa ? 'activa' : undefined}>{texto}</Pildora>
)
