/*
 * Fills the shared recipients page for the list of mail addresses, with a fixed explanation of
 * what is sent as its second column.
 */
import { Seccion } from '#ui/pages/Seccion'
import { PaginaDestinos } from './PaginaDestinos'

/** Who gets the notices of the business by mail. */
export default function PantallaCorreo() {
  // Unlike the WhatsApp page, this one passes no filtro, as an address needs its letters. Its
  // columna2 ignores the form it is offered, because nothing there depends on the list.
  return (
    <PaginaDestinos
      clase="correos"
      titulo="Correo"
      icono="email_outlined"
      introduccion="Administra a quién llegan los avisos y cortes del negocio."
      subtitulo="Escribe un correo por línea para recibir cortes y avisos del negocio."
      etiqueta="Correos"
      ejemplo={'dueno@ejemplo.mx\ncontador@ejemplo.mx'}
      escritura={{ tipo: 'correo' }}
      columna2={() => (
        <Seccion
          titulo="Qué llega"
          icono="mark_email_read_outlined"
          subtitulo="Envío automático de avisos desde la plataforma."
        >
          <div>
            Los cortes de caja, los productos por agotarse y los tickets. Aquí solo administras a quién
            llegan: los envía la nube.
          </div>
        </Seccion>
      )}
    />
  )
}
