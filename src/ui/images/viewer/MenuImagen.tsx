import { type MouseEvent, type ReactNode, useState } from 'react'
import { vistaPerezosa } from '../../vistaPerezosa'
import { abrirImagenEnNavegador, copiarImagen, guardarImagen } from '../accionesImagen'
import { esRutaLocal } from '../FuenteImagenes'

const MenuFlotante = vistaPerezosa(async () => (await import('../../dialogs/MenuFlotante')).MenuFlotante)

interface PropsMenuImagen {
  url: string
  /** Of the saved file, without extension. */
  nombre: string
  children: ReactNode
}

/** Around a picture: the right button, or a long press, offers what can be done with it. */
export function MenuImagen({ url, nombre, children }: PropsMenuImagen) {
  const [lugar, setLugar] = useState<{ left: number; top: number }>()
  const opciones = [
    { etiqueta: 'Copiar imagen', icono: 'content_copy', alPresionar: () => copiarImagen(url) },
    { etiqueta: 'Guardar en galería', icono: 'download', alPresionar: () => guardarImagen(url, nombre) },
    // A photo that only this device has is at no address.
    ...(esRutaLocal(url)
      ? []
      : [
          {
            etiqueta: 'Abrir en navegador',
            icono: 'open_in_new',
            alPresionar: () => abrirImagenEnNavegador(url),
          },
        ]),
  ]
  const abrir = (evento: MouseEvent) => {
    evento.preventDefault()
    setLugar({ left: evento.clientX, top: evento.clientY })
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the viewer has the same actions as buttons
    <div style={{ height: '100%' }} onContextMenu={abrir}>
      {children}
      {lugar && <MenuFlotante lugar={lugar} cerrar={() => setLugar(undefined)} opciones={opciones} />}
    </div>
  )
}
