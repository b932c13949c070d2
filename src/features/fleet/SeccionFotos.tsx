/*
 * Frames a strip of photos as a section, with a hint on what a tap does only when there are photos
 * and they may be edited.
 */
import { observer } from 'mobx-react-lite'
import type { ComponentProps } from 'react'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { Seccion } from '#ui/pages/Seccion'

/** What a vehicle looks like, or looked like on a day. */
export const SeccionFotos = observer(({ de, puedeEditar = true }: ComponentProps<typeof TiraAdjuntos>) => {
  // Photos in `deOtros` count, too.
  const hay = de.todos.length + de.deOtros.length > 0
  return (
    <Seccion
      titulo="Fotos"
      icono="photo_camera_outlined"
      subtitulo={
        hay && puedeEditar ? 'Toca una foto para observación, anotar, retomar o eliminar' : undefined
      }
    >
      <TiraAdjuntos de={de} puedeEditar={puedeEditar} />
    </Seccion>
  )
})
