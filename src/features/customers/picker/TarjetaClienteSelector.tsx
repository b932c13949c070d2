import { styled } from '@mui/material/styles'
import {
  type ClienteVisible,
  facturacionVisible,
  inicialesCliente,
  nombreVisible,
} from '#business/customer/textosCliente'
import { porTema } from '#ui/porTema'
import { velo } from '#ui/temas'
import { FichaDato } from '#ui/text/FichaDato'
import { Icono } from '#ui/text/Icono'

const Tarjeta = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    height: '100%',
    padding: '10px 4px 10px 12px',
    borderRadius: 14,
    border: `1px solid ${velo(palette.marca.contorno, 0.85)}`,
    backgroundColor: palette.background.paper,
    transition: 'background-color 200ms, border-color 200ms',
    '&.seleccionada': {
      backgroundColor: velo(palette.marca.acento, 0.3),
      borderColor: palette.marca.acento,
      boxShadow: `inset 0 0 0 0.8px ${palette.marca.acento}`,
    },
    '& .datos': { flex: 1, minWidth: 0 },
    '& .fichas': { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: '4px 6px', marginBottom: 6 },
    '& .iniciales': {
      padding: '2px 7px',
      borderRadius: 20,
      border: `1px solid ${velo(palette.marca.acento, 0.35)}`,
      backgroundColor: velo(palette.marca.acento, 0.14),
      color: palette.primary.main,
      fontSize: 11,
      fontWeight: 800,
      letterSpacing: 0.2,
    },
    '&.seleccionada .iniciales': { color: palette.text.primary },
    '& .nombre': {
      fontWeight: 700,
      lineHeight: 1.25,
      display: '-webkit-box',
      WebkitBoxOrient: 'vertical',
      WebkitLineClamp: 3,
      overflow: 'hidden',
    },
    '& > .icono': { color: palette.text.secondary },
  })),
)

interface PropsTarjeta {
  cliente: ClienteVisible
  /** The one that the picker's arrow keys are on. */
  seleccionada?: boolean
}

/** A customer in the list of a picker, which takes the click. */
export function TarjetaClienteSelector({ cliente, seleccionada }: PropsTarjeta) {
  const nombre = nombreVisible(cliente)
  const legal = facturacionVisible(cliente)
  return (
    <Tarjeta className={seleccionada ? 'seleccionada' : undefined}>
      <div className="datos">
        <div className="fichas">
          <span className="iniciales" aria-hidden>
            {inicialesCliente(nombre)}
          </span>
          <FichaDato icono="tag_rounded" texto={`ID ${cliente.idCliente}`} />
          {legal && <FichaDato icono="receipt_long_outlined" texto={legal} destacada />}
        </div>
        <div className="nombre">{nombre}</div>
      </div>
      <Icono nombre="chevron_right_rounded" />
    </Tarjeta>
  )
}
