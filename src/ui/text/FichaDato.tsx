/*
 * Draws an icon and a short text in a chip that can't be pressed; `destacada` only changes its
 * colours.
 */
import { styled } from '@mui/material/styles'
import { porTema } from '../porTema'
import { velo } from '../temas'
import { Icono } from './Icono'

/**
 * The chip ends at 220px, and the text is then cut with an ellipsis. `minWidth: 0` lets it become
 * narrower than its content in a flex row, instead of pushing its neighbours out.
 */
const Ficha = styled('span')(
  porTema(({ palette }) => ({
    display: 'inline-flex',
    alignItems: 'center',
    gap: 4,
    maxWidth: 220,
    minWidth: 0,
    padding: '3px 8px',
    borderRadius: 8,
    backgroundColor: velo(palette.marca.campo, 0.55),
    color: palette.text.secondary,
    fontSize: 11.5,
    fontWeight: 600,
    lineHeight: 1.3,
    '&.destacada': { backgroundColor: velo(palette.marca.suave, 0.55), color: palette.marca.enSuave },
    '& .texto': { overflow: 'hidden', textOverflow: 'ellipsis', whiteSpace: 'nowrap' },
  })),
)

interface PropsFichaDato {
  icono: string
  texto: string
  destacada?: boolean
}

/** One fact of a card, as a small chip. */
export const FichaDato = ({ icono, texto, destacada }: PropsFichaDato) => (
  <Ficha className={destacada ? 'destacada' : undefined}>
    <Icono nombre={icono} tamano={13} />
    <span className="texto">{texto}</span>
  </Ficha>
)
