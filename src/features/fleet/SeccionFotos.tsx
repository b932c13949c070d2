import type { ComponentProps } from 'react'
import { TiraAdjuntos } from '#ui/files/TiraAdjuntos'
import { Seccion } from '#ui/pages/Seccion'

/** What a vehicle looks like, or looked like on a day. */
export const SeccionFotos = (tira: ComponentProps<typeof TiraAdjuntos>) => (
  <Seccion titulo="Fotos" icono="photo_camera_outlined">
    <TiraAdjuntos {...tira} />
  </Seccion>
)
