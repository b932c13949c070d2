import { type ReactNode, useState } from 'react'
import { buscarOpcional } from '#registry'
import { direccionImagen, esRutaLocal, imagenFallo, registrarFalloImagen } from './FuenteImagenes'
import { useUrlImagen } from './useUrlImagen'

interface PropsImagen {
  /** A web address, a reference of the cloud's storage, or a path on this device. */
  referencia?: string
  /** Of a picture just taken; they go first. */
  bytes?: Uint8Array
  /** "cover" fills the box, "contain" shows all of the picture. */
  ajuste?: 'cover' | 'contain'
  /** In place of a picture that is missing or can't be drawn. */
  sustituto: ReactNode
  /** While it comes. */
  cargando?: ReactNode
  /** What it shows, for screen readers; empty for decoration. */
  alt?: string
  /** Which screen wants it, for the console. */
  etiqueta: string
}

const LLENA = { width: '100%', height: '100%', display: 'block' } as const

/** Draws a picture from wherever it is, and fills the box that it stands in. */
export function Imagen({
  referencia = '',
  bytes,
  ajuste = 'cover',
  sustituto,
  cargando = null,
  alt = '',
  etiqueta,
}: PropsImagen) {
  const [rota, setRota] = useState<string>()
  const [lista, setLista] = useState<string>()
  const pedida = referencia.trim()
  const remota = pedida && !bytes?.length && !esRutaLocal(pedida) ? direccionImagen(pedida) : ''
  const fuente = buscarOpcional('FuenteImagenes')
  const copia = remota && fuente?.copiaLocal(pedida)
  // What failed over the network, or can't come without one, is shown from the copy on this device.
  const deRed = remota && rota !== remota && !imagenFallo(remota) && !(copia && !fuente?.enLinea)
  const ruta = deRed ? '' : remota ? (copia ?? '') : pedida
  const local = useUrlImagen(bytes, ruta, error => registrarFalloImagen(error, etiqueta, ruta))

  const src = deRed ? remota : local
  if (src === undefined || (src && rota === src)) return sustituto
  if (!src) return cargando
  return (
    <>
      {lista !== src && cargando}
      <img
        key={src}
        src={src}
        alt={alt}
        decoding="async"
        draggable={false}
        style={{ ...LLENA, objectFit: ajuste, display: lista === src || !cargando ? 'block' : 'none' }}
        onLoad={() => setLista(src)}
        onError={() => {
          registrarFalloImagen('el archivo no es una imagen o no llegó', etiqueta, deRed ? remota : pedida)
          setRota(src)
        }}
      />
    </>
  )
}
