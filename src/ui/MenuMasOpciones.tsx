/*
 * Draws an icon button that opens a menu with the header actions it is given. The button that was
 * pressed is kept as anchor, and its presence is what holds the menu open. Choosing an entry lets
 * go of the anchor and then runs the action through intentar.
 */
import CircularProgress from '@mui/material/CircularProgress'
import Divider from '@mui/material/Divider'
import ListItemIcon from '@mui/material/ListItemIcon'
import Menu from '@mui/material/Menu'
import MenuItem from '@mui/material/MenuItem'
import { useState } from 'react'
import type { AccionEncabezado } from './accionesEncabezado'
import { BotonIcono } from './BotonIcono'
import { Icono } from './Icono'
import { intentar } from './intentar'
import { marca } from './marcas'

interface PropsMenu {
  opciones: readonly AccionEncabezado[]
  etiqueta?: string
  icono?: string
}

/** What doesn't fit as buttons. Without entries there is no menu. */
export function MenuMasOpciones({ opciones, etiqueta = 'Más opciones', icono = 'more_vert' }: PropsMenu) {
  const [ancla, setAncla] = useState<HTMLElement | null>(null)
  // Has to stay below useState: React needs the same hooks on each drawing, also when the list
  // goes from empty to filled.
  if (opciones.length === 0) return null

  // The menu closes at once and doesn't wait for the action; a slow one shows as busy when the
  // menu is opened again.
  const elegir = (opcion: AccionEncabezado) => {
    setAncla(null)
    void intentar(opcion.alPresionar)
  }

  return (
    <>
      <BotonIcono
        icono={icono}
        etiqueta={etiqueta}
        abre="menu"
        alPresionar={evento => setAncla(evento.currentTarget)}
      />
      <Menu anchorEl={ancla} open={Boolean(ancla)} onClose={() => setAncla(null)}>
        {opciones.flatMap((opcion, n) => {
          // icono and etiqueta here are the entry's and hide those of the menu button. An entry
          // that doesn't mention habilitado is enabled.
          const { icono, etiqueta, alPresionar, ocupado, habilitado = true, separadorAntes } = opcion
          // flatMap leaves one flat list of dividers and entries, each with its own key. Keys come
          // from the label, so two entries of one menu mustn't share it. The first entry gets no
          // divider even where it asks for one: two entries that both ask yield one line.
          return [
            separadorAntes && n > 0 && <Divider key={`antes-${etiqueta}`} />,
            <MenuItem
              key={etiqueta}
              {...marca('tarjeta', etiqueta, icono)}
              disabled={!habilitado || !alPresionar || ocupado}
              onClick={() => elegir(opcion)}
              sx={{ '&&': { minHeight: 48 } }}
            >
              <ListItemIcon>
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
