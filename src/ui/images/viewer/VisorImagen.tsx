import CircularProgress from '@mui/material/CircularProgress'
import { useState } from 'react'
import { MenuMasOpciones } from '../../dialogs/MenuMasOpciones'
import { BotonIcono } from '../../fields/BotonIcono'
import { abrirImagenEnNavegador, compartirImagen, copiarEnlaceImagen, guardarImagen } from '../accionesImagen'
import { ImagenAmpliable } from '../ImagenAmpliable'
import { SIN_ZOOM } from '../zoom'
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
  const [ocupado, setOcupado] = useState(false)
  const unaVez = (accion: () => Promise<void>) => async () => {
    if (ocupado) return
    setOcupado(true)
    await accion().finally(() => setOcupado(false))
  }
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
      <div className="barra">
        <BotonIcono icono="close" etiqueta="Cerrar" alPresionar={cerrar} />
        <span className="leyenda">{leyenda}</span>
        {ocupado && <CircularProgress size={20} thickness={4} color="inherit" aria-label="Trabajando" />}
        <BotonIcono
          icono="share"
          etiqueta="Compartir"
          deshabilitado={ocupado}
          alPresionar={unaVez(() => compartirImagen(url, nombre, leyenda))}
        />
        <BotonIcono
          icono="download"
          etiqueta="Guardar"
          deshabilitado={ocupado}
          alPresionar={unaVez(() => guardarImagen(url, nombre))}
        />
        <MenuMasOpciones
          etiqueta="Más acciones"
          opciones={[
            {
              icono: 'open_in_new',
              etiqueta: 'Abrir en navegador',
              alPresionar: () => abrirImagenEnNavegador(url),
            },
            { icono: 'link', etiqueta: 'Copiar enlace', alPresionar: () => copiarEnlaceImagen(url) },
          ]}
        />
      </div>
    </MarcoVisor>
  )
}
