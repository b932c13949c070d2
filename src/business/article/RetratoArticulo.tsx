import type { ComponentProps } from 'react'
import { MiniaturaArticulo } from '#ui/images/MiniaturaArticulo'
import type { Articulo } from './Articulo'
import { imagenesArticulo } from './imagenesArticulo'

interface PropsRetrato extends Pick<ComponentProps<typeof MiniaturaArticulo>, 'comoSigno'> {
  /** Missing where the catalogue no longer has it. */
  articulo?: Articulo
  lado: number
  /** What a document calls it, … */
  nombre?: string
  /** … and the photo that was chosen there. */
  url?: string
}

/** What a product looks like in a row: its first photo, else its letter in the colour of its department. */
export const RetratoArticulo = ({
  articulo,
  lado,
  nombre = articulo?.nombre,
  url = articulo && imagenesArticulo(articulo)[0],
  comoSigno,
}: PropsRetrato) => (
  <MiniaturaArticulo
    url={url}
    lado={lado}
    nombre={nombre}
    grupo={articulo?.nombreDepartamento}
    comoSigno={comoSigno}
  />
)
