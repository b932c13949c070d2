/*
 * Wraps a picture and replaces the browser's context menu over it with one that copies, saves or
 * opens the picture. A single state, the point of the click, both opens the menu and places it;
 * choosing an entry or dismissing the menu clears it.
 */
import ListItemIcon from '@mui/material/ListItemIcon'
import Menu from '@mui/material/Menu'
import MenuItem from '@mui/material/MenuItem'
import { type MouseEvent, type ReactNode, useState } from 'react'
import { abrirImagenEnNavegador, copiarImagen, guardarImagen } from './accionesImagen'
import { Icono } from './Icono'
import { marca } from './marcas'

interface PropsMenuImagen {
  url: string
  /** Of the saved file, without extension. */
  nombre: string
  children: ReactNode
}

/** Around a picture: the right button, or a long press, offers what can be done with it. */
export function MenuImagen({ url, nombre, children }: PropsMenuImagen) {
  // In window coordinates; undefined means closed.
  const [lugar, setLugar] = useState<{ left: number; top: number }>()
  const opciones = [
    { etiqueta: 'Copiar imagen', icono: 'content_copy', accion: () => copiarImagen(url) },
    { etiqueta: 'Guardar en galería', icono: 'download', accion: () => guardarImagen(url, nombre) },
    { etiqueta: 'Abrir en navegador', icono: 'open_in_new', accion: () => abrirImagenEnNavegador(url) },
  ]
  const abrir = (evento: MouseEvent) => {
    // Without this the browser's own menu would open as well.
    evento.preventDefault()
    setLugar({ left: evento.clientX, top: evento.clientY })
  }
  // React passes events up through its own tree, so a right click within the open menu also
  // reaches abrir and moves the menu there.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the viewer has the same actions as buttons
    <div style={{ height: '100%' }} onContextMenu={abrir}>
      {children}
      <Menu
        open={Boolean(lugar)}
        onClose={() => setLugar(undefined)}
        anchorReference="anchorPosition"
        anchorPosition={lugar}
      >
        {opciones.map(({ etiqueta, icono, accion }) => (
          <MenuItem
            key={etiqueta}
            {...marca('tarjeta', etiqueta, icono)}
            sx={{ '&&': { minHeight: 48 } }}
            onClick={() => {
              // Closes first, so the menu doesn't stay open while the action, which isn't waited
              // for, goes on.
              setLugar(undefined)
              void accion()
            }}
          >
            <ListItemIcon>
              <Icono nombre={icono} tamano={20} />
            </ListItemIcon>
            {etiqueta}
          </MenuItem>
        ))}
      </Menu>
    </div>
  )
}
