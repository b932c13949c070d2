import { type ReactNode, useEffect } from 'react'
import { useControlador } from '#nav/routes/pagina'
import { avisarHecho } from '#ui/dialogs/avisos'
import type { PropsCampoTexto } from '#ui/fields/CampoTexto'
import { Campo } from '#ui/forms/Campo'
import { PaginaFormulario } from '#ui/pages/PaginaFormulario'
import { Seccion } from '#ui/pages/Seccion'
import { PaginaAvisos } from '../PaginaAvisos'
import type { ClaseDestino } from './leerRenglones'
import { type FormularioDestinos, nuevoFormularioDestinos, seguirDestinos } from './nuevoFormularioDestinos'

interface PropsDestinos {
  clase: ClaseDestino
  titulo: string
  icono: string
  introduccion: string
  /** What a line of the list is. */
  subtitulo: string
  etiqueta: string
  ejemplo: string
  /** What is typed there, and on which keys of a phone. */
  escritura: Pick<PropsCampoTexto, 'tipo' | 'filtro'>
  /** What else there is to this way of telling. */
  columna2: (de: FormularioDestinos) => ReactNode
}

const Destinatarios = ({
  clase,
  subtitulo,
  etiqueta,
  ejemplo,
  escritura,
  columna2,
  ...pagina
}: PropsDestinos) => {
  const f = useControlador('FormularioDestinos', () => nuevoFormularioDestinos(clase))
  useEffect(() => seguirDestinos(f, clase), [f, clase])
  return (
    <PaginaFormulario
      de={f}
      {...pagina}
      etiqueta="Guardar destinatarios"
      rutaAlterna="/configuracion"
      alGuardar={() => avisarHecho('Destinatarios guardados con éxito', pagina.titulo)}
      columna1={
        <Seccion titulo="Destinatarios" icono="group_outlined" subtitulo={subtitulo}>
          <Campo
            {...escritura}
            de={f}
            campo="lista"
            etiqueta={etiqueta}
            pista={`Ejemplo:\n${ejemplo}`}
            lineas={5}
            lineasMaximas={8}
            sinCorreccion
            autoFocus
          />
        </Seccion>
      }
      columna2={columna2(f)}
    />
  )
}

/** One of the two lists of those who get the notices of the business, one recipient a line. */
export const PaginaDestinos = (props: PropsDestinos) => (
  <PaginaAvisos titulo={props.titulo} icono={props.icono}>
    <Destinatarios {...props} />
  </PaginaAvisos>
)
