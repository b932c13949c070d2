import { observer } from 'mobx-react-lite'
import type { ComponentProps } from 'react'
import { Seccion } from '../pages/Seccion'
import { TiraAdjuntos } from './TiraAdjuntos'

interface PropsEvidencias extends ComponentProps<typeof TiraAdjuntos> {
  titulo?: string
  /** What a tap on one does: said as soon as there is any that may be changed. */
  pista?: string
}

/** What something looks like, or looked like on a day. */
export const SeccionEvidencias = observer(
  ({
    titulo = 'Fotos',
    pista = 'Toca una foto para observación, anotar, retomar o eliminar',
    de,
    puedeEditar = true,
  }: PropsEvidencias) => {
    const hay = de.todos.length + de.deOtros.length > 0
    return (
      <Seccion
        titulo={titulo}
        icono="photo_camera_outlined"
        subtitulo={hay && puedeEditar ? pista : undefined}
      >
        <TiraAdjuntos de={de} puedeEditar={puedeEditar} />
      </Seccion>
    )
  },
)
