/*
 * Draws an open menu at a control or at a point of the screen. The entries pass through
 * `accionesDe` and become rows with an icon, or with a spinner while busy. Choosing one closes the
 * menu and then runs its action through `intentar`. Whether the menu is open is up to the caller,
 * who must unmount it in `cerrar`.
 */
import CircularProgress from '@mui/material/CircularProgress'
import Divider from '@mui/material/Divider'
import ListItemIcon from '@mui/material/ListItemIcon'
import Menu from '@mui/material/Menu'
import MenuItem from '@mui/material/MenuItem'
import { marca } from '#nav/keyboard/marcas'
import { CierraConEscape } from '../CierraConEscape'
import { type AccionEncabezado, type Acciones, accionesDe } from '../pages/accionesEncabezado'
import { Icono } from '../text/Icono'
import { intentar } from './intentar'

/**
 * Left undefined, the row is a plain entry; even `false` makes it a radio item, just not a checked
 * one.
 */
interface OpcionMenu extends AccionEncabezado {
  /** For a choice of one: whether it is this one. */
  elegida?: boolean
}

interface PropsMenuFlotante {
  /**
   * Labels serve as React keys, so they must differ within one menu.
   */
  opciones: Acciones<OpcionMenu>
  /** Under this control, or at this point of the screen. */
  lugar: HTMLElement | { left: number; top: number }
  cerrar: () => void
}

/** An open menu. Whoever opens it loads it through `vistaPerezosa`: no page needs it to appear. */
export function MenuFlotante({ opciones, lugar, cerrar }: PropsMenuFlotante) {
  // An element is followed as the anchor; anything else is taken for coordinates, and MUI must be
  // told which of the two counts.
  const ancla = lugar instanceof HTMLElement ? lugar : undefined
  const elegir = (opcion: OpcionMenu) => {
    // Closing comes first, so a slow action doesn't keep the menu open, and a dialog it opens
    // isn't met by a menu still waiting to close.
    cerrar()
    void intentar(opcion.alPresionar)
  }
  return (
    <>
      <CierraConEscape cerrar={cerrar} />
      <Menu
        open
        anchorEl={ancla}
        anchorReference={ancla ? 'anchorEl' : 'anchorPosition'}
        anchorPosition={ancla ? undefined : (lugar as { left: number; top: number })}
        onClose={cerrar}
      >
        {accionesDe(opciones).flatMap((opcion, n) => {
          // An entry without `habilitado` counts as enabled, but one without an action is disabled
          // all the same.
          const { icono, etiqueta, alPresionar, ocupado, habilitado = true, separadorAntes, elegida } = opcion
          const color = opcion.destructiva ? 'error.main' : undefined
          // An array instead of a fragment, because MUI's Menu doesn't accept fragments as
          // children; `flatMap` then makes one flat list. A separator before the first entry is
          // left out.
          return [
            separadorAntes && n > 0 && <Divider key={`antes-${etiqueta}`} />,
            <MenuItem
              key={etiqueta}
              {...marca('tarjeta', etiqueta, icono)}
              role={elegida === undefined ? undefined : 'menuitemradio'}
              aria-checked={elegida}
              selected={elegida}
              disabled={!habilitado || !alPresionar || ocupado}
              onClick={() => elegir(opcion)}
              sx={{ '&&': { minHeight: 48, color } }}
            >
              <ListItemIcon sx={{ color }}>
                {ocupado ? (
                  <CircularProgress size={18} thickness={5} />
                ) : (
                  <Icono nombre={icono} tamano={20} />
                )}
              </ListItemIcon>
              {etiqueta}
            </MenuItem>,
          ]
        })}
      </Menu>
    </>
  )
}
