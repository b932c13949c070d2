import CircularProgress from '@mui/material/CircularProgress'
import { useState } from 'react'
import { MenuMasOpciones } from '../../dialogs/MenuMasOpciones'
import { BotonIcono } from '../../fields/BotonIcono'
import {
  abrirImagenEnNavegador,
  compartirImagen,
  copiarEnlaceImagen,
  copiarImagen,
  guardarImagen,
} from '../accionesImagen'
import { esRutaLocal } from '../FuenteImagenes'

interface PropsBotones {
  url: string
  /** Of the saved file, without extension. */
  nombre: string
  /** Sent along when the picture is shared. */
  leyenda?: string
  /** In place of sending the picture alone. */
  alCompartir?: () => Promise<void>
}

/** What can be done with the picture in view. */
export function BotonesImagen({ url, nombre, leyenda, alCompartir }: PropsBotones) {
  const [ocupado, setOcupado] = useState(false)
  const unaVez = (accion: () => Promise<void>) => async () => {
    if (ocupado) return
    setOcupado(true)
    await accion().finally(() => setOcupado(false))
  }
  // A photo that only this device has is at no address.
  const enRed = !esRutaLocal(url)
  return (
    <>
      {ocupado && <CircularProgress size={20} thickness={4} color="inherit" aria-label="Trabajando" />}
      <BotonIcono
        icono="share"
        etiqueta="Compartir"
        deshabilitado={ocupado}
        alPresionar={unaVez(alCompartir ?? (() => compartirImagen(url, nombre, leyenda)))}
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
          { icono: 'content_copy', etiqueta: 'Copiar imagen', alPresionar: () => copiarImagen(url) },
          ...(enRed
            ? [
                {
                  icono: 'open_in_new',
                  etiqueta: 'Abrir en navegador',
                  alPresionar: () => abrirImagenEnNavegador(url),
                },
                { icono: 'link', etiqueta: 'Copiar enlace', alPresionar: () => copiarEnlaceImagen(url) },
              ]
            : []),
        ]}
      />
    </>
  )
}
