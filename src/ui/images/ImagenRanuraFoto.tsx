import type { ReactNode } from 'react'
import { Imagen } from './Imagen'

interface PropsImagenRanura {
  ruta?: string
  bytes?: Uint8Array
  tipoContenido?: string
  sustituto: ReactNode
  /** For a picture in a format that not every machine can draw. */
  sustitutoAvif: ReactNode
}

const esAvif = (tipoContenido = '', ruta = ''): boolean =>
  /avif/i.test(tipoContenido) || /\.avif$/i.test(ruta)

/** The picture inside a photo slot. */
export const ImagenRanuraFoto = ({
  tipoContenido,
  ruta,
  sustituto,
  sustitutoAvif,
  bytes,
}: PropsImagenRanura) => (
  <Imagen
    referencia={ruta}
    bytes={bytes}
    tipo={tipoContenido}
    sustituto={esAvif(tipoContenido, ruta) ? sustitutoAvif : sustituto}
    etiqueta="AppPhotoSlot"
  />
)
