import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { PaginaAvisos } from '../PaginaAvisos'
import { CampoDestinos } from './CampoDestinos'
import { nuevoFormularioDestinos } from './nuevoFormularioDestinos'

const Destinatarios = () => {
  const f = useControlador('FormularioCorreosAviso', () => nuevoFormularioDestinos('correos'))
  return (
    <PaginaFormulario
      de={f}
      titulo="Correo"
      icono="email_outlined"
      introduccion="Administra a quién llegan los avisos y cortes del negocio."
      etiqueta="Guardar destinatarios"
      rutaAlterna="/configuracion"
      alGuardar={() => avisarHecho('Destinatarios guardados', 'Correo')}
      columna1={
        <Seccion
          titulo="Destinatarios"
          icono="group_outlined"
          subtitulo="Escribe un correo por línea para recibir cortes y avisos del negocio."
        >
          <CampoDestinos
            de={f}
            clase="correos"
            etiqueta="Correos"
            ejemplo={['dueno@ejemplo.mx', 'contador@ejemplo.mx']}
          />
        </Seccion>
      }
      columna2={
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
      }
    />
  )
}

/** Who gets the notices of the business by mail. */
export default function PantallaCorreo() {
  return (
    <PaginaAvisos titulo="Correo" icono="email_outlined">
      <Destinatarios />
    </PaginaAvisos>
  )
}
