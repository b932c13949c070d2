/*
 * Shows a single picture full screen, with its caption and actions in a bar. The zoom lives here
 * and is shared by the frame, which changes it by keys, and the picture, which changes it by
 * gestures, so both continue from the same position.
 */
import { useState } from 'react'
import { BotonIcono } from '../../fields/BotonIcono'
import { ImagenAmpliable } from '../ImagenAmpliable'
import { SIN_ZOOM } from '../zoom'
import { BotonesImagen } from './BotonesImagen'
import { MarcoVisor } from './MarcoVisor'

export interface PropsVisorImagen {
  url: string
  /** In the bar, and sent along when the picture is shared. */
  leyenda?: string
  /** Of the saved file, without extension. */
  nombre: string
  cerrar: () => void
}

/** One picture, as large as the screen. */
export function VisorImagen({ url, leyenda = '', nombre, cerrar }: PropsVisorImagen) {
  const [zoom, setZoom] = useState(SIN_ZOOM)
  // Without `alPasar` the left and right arrows only move the picture, which has no effect at
  // scale 1. An empty caption becomes "Imagen" for the dialog's name and the alternative text, but
  // the bar and the buttons still get it empty.
  return (
    <MarcoVisor titulo={leyenda || 'Imagen'} cerrar={cerrar} zoom={zoom} alCambiarZoom={setZoom}>
      <div className="foto">
        <ImagenAmpliable
          referencia={url}
          alt={leyenda || 'Imagen'}
          zoom={zoom}
          alCambiar={setZoom}
          rueda
          colorError="#ffffff8a"
          colorProgreso="#ffffffb3"
        />
      </div>
      <header>
        <div className="barra">
          <BotonIcono icono="close" etiqueta="Cerrar" alPresionar={cerrar} />
          <span className="leyenda">{leyenda}</span>
          <BotonesImagen url={url} nombre={nombre} leyenda={leyenda} />
        </div>
      </header>
    </MarcoVisor>
  )
}
