/*
 * Draws an e-mail address as a small rounded mark with an icon, or nothing when the address is
 * blank.
 */
import { styled } from '@mui/material/styles'
import { pista } from '#ui/pistas'
import { Icono } from '#ui/text/Icono'
import { enUnRenglon } from '#ui/text/recorte'

/**
 * The width is capped, so a long address is cut to one line; the hint still carries it whole. The
 * clipping rule relies on the text being the last span.
 */
const Pildora = styled('span')(({ theme: { palette } }) => ({
  display: 'inline-flex',
  alignItems: 'center',
  gap: 5,
  minWidth: 0,
  maxWidth: 160,
  padding: '3px 9px',
  borderRadius: 20,
  border: `1px solid ${palette.marca.contorno}`,
  background: palette.marca.campo,
  color: palette.text.secondary,
  fontSize: 11,
  fontWeight: 700,
  '& span:last-child': enUnRenglon,
  '@media (min-width: 768px)': { maxWidth: 280 },
}))

/** The address of an account, as a mark. */
export const PildoraCorreo = ({ correo }: { correo: string }) =>
  correo.trim() && (
    <Pildora {...pista(correo)}>
      <Icono nombre="mail_outline_rounded" tamano={12} />
      <span>{correo.trim()}</span>
    </Pildora>
  )
