import { styled } from '@mui/material/styles'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { inicialesCliente } from './textosCliente'

const Retrato = styled('span')(
  porTema(({ palette }) => ({
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 32,
    height: 32,
    borderRadius: '50%',
    background: `var(--loseta, ${palette.marca.suave})`,
    color: palette.marca.enSuave,
    fontSize: 13,
    fontWeight: 700,
    '&.bloqueado': { background: palette.error.main, color: palette.error.contrastText },
  })),
)

/** The initials of a customer at the head of his row; a warning where the tax authority has him on a list. */
export const RetratoCliente = ({ nombre, bloqueado }: { nombre: string; bloqueado?: boolean }) => (
  <Retrato className={bloqueado ? 'bloqueado' : undefined} aria-hidden>
    {bloqueado ? <Icono nombre="gpp_maybe" tamano={18} /> : inicialesCliente(nombre)}
  </Retrato>
)
