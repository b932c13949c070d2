import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { buscar } from '#registry'
import { PaginaSinCuenta } from '#ui/pages/PaginaSinCuenta'

interface PropsAvisos {
  titulo: string
  icono: string
  children: ReactNode
}

/** A page about the notices that the cloud sends: without an account there are none. */
export const PaginaAvisos = observer(({ titulo, icono, children }: PropsAvisos) =>
  buscar('EstadoSesion').sinCuenta ? (
    <PaginaSinCuenta
      titulo={titulo}
      icono={icono}
      que="Entérate aunque no estés en la tienda"
      mensaje="Los cortes de caja, los productos por agotarse y los tickets te llegan por WhatsApp y correo. Los envía la nube: para eso tu negocio necesita una cuenta."
    />
  ) : (
    children
  ),
)
