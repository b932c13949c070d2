import { styled } from '@mui/material/styles'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/text/Icono'
import { Retrato } from '#ui/text/Retrato'
import { inicialesCliente } from './textosCliente'

const ConAviso = styled(Retrato)(
  porTema(({ palette }) => ({
    '&.bloqueado': { background: palette.error.main, color: palette.error.contrastText },
  })),
)

/** The initials of a customer at the head of his row; a warning where the tax authority has him on a list. */
export const RetratoCliente = ({ nombre, bloqueado }: { nombre: string; bloqueado?: boolean }) => (
  <ConAviso className={bloqueado ? 'bloqueado' : undefined} aria-hidden>
    {bloqueado ? <Icono nombre="gpp_maybe" tamano={18} /> : inicialesCliente(nombre)}
  </ConAviso>
)
