/*
 * Draws the user's pinned shortcuts as buttons, followed by one that opens the editor. The pinned
 * and the still available ones come from the shared object of obtenerAtajosFijados, and removing
 * one goes back through it, so the observer redraws the bar. The only state kept here is the open
 * context menu.
 */
import ListItemIcon from '@mui/material/ListItemIcon'
import Menu from '@mui/material/Menu'
import MenuItem from '@mui/material/MenuItem'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { abrirRuta, navegador } from '#nav/routes/navegador'
import { abrirDialogo } from '#ui/dialogos'
import { Icono } from '#ui/Icono'
import { marca } from '#ui/marcas'
import { vistaPerezosa } from '#ui/vistaPerezosa'
import { obtenerAtajosFijados } from './AtajosFijados'
import { BotonSeccion } from './BotonSeccion'
import type { AtajoBarra } from './catalogoAtajos'

const EditorAtajos = vistaPerezosa(async () => (await import('./EditorAtajos')).EditorAtajos)

const abrirEditorAtajos = () =>
  void abrirDialogo<void>(cerrar => <EditorAtajos cerrar={cerrar} />, 'accesos-rapidos')

/**
 * The shortcut that was asked about and where to show its menu. One value serves as both the open
 * flag and the anchor position, so the two can't disagree.
 */
interface MenuAbierto {
  atajo: AtajoBarra
  left: number
  top: number
}

/** What each user keeps at hand, after the tabs. */
export const BarraAtajos = observer(() => {
  const fijados = obtenerAtajosFijados()
  const [menu, setMenu] = useState<MenuAbierto>()
  const { visibles, disponibles, lleno } = fijados
  // Must stay below useState, since React needs the same hooks on each drawing.
  if (visibles.length + disponibles.length === 0) return null
  // With the bar full or nothing left to add, the last button changes its words and icon but opens
  // the same editor, where shortcuts can still be managed.
  const agregar = disponibles.length > 0 && !lleno
  // The action still sees the shortcut after the menu is cleared, because its closure holds the
  // value of this drawing.
  const elegir = (accion: () => void) => {
    setMenu(undefined)
    accion()
  }
  return (
    <div className="atajos">
      <hr />
      {visibles.map(atajo => (
        <BotonSeccion
          key={atajo.clave}
          etiqueta={atajo.titulo}
          pista="Clic derecho o mantén pulsado para quitar"
          icono={atajo.icono}
          actual={navegador.pagina?.nombre === atajo.ruta}
          alPresionar={() => abrirRuta(atajo.ruta)}
          alPedirMenu={(left, top) => setMenu({ atajo, left, top })}
        />
      ))}
      <BotonSeccion
        etiqueta={agregar ? 'Agregar' : 'Atajos'}
        pista={agregar ? 'Agregar acceso rápido a la barra' : 'Gestionar accesos rápidos de la barra'}
        icono={agregar ? 'add_rounded' : 'tune_rounded'}
        alPresionar={abrirEditorAtajos}
      />
      <Menu
        open={Boolean(menu)}
        anchorReference="anchorPosition"
        anchorPosition={menu}
        onClose={() => setMenu(undefined)}
      >
        <MenuItem
          {...marca('tarjeta', 'Quitar', 'close')}
          onClick={() => elegir(() => fijados.quitar(menu!.atajo.clave))}
        >
          <ListItemIcon>
            <Icono nombre="close" tamano={18} />
          </ListItemIcon>
          Quitar «{menu?.atajo.titulo}»
        </MenuItem>
        <MenuItem
          {...marca('tarjeta', 'Personalizar accesos…', 'tune')}
          onClick={() => elegir(abrirEditorAtajos)}
        >
          <ListItemIcon>
            <Icono nombre="tune" tamano={18} />
          </ListItemIcon>
          Personalizar accesos…
        </MenuItem>
      </Menu>
    </div>
  )
})
