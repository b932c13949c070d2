/*
 * Lists the half-done screens in a dialog, to resume one, discard one or close them all. The
 * service owns the list; the sheet keeps only the position of the chosen row. That position
 * follows the focus: the arrows move the focus, the row that gets it reports its index, and the
 * dialog's main button and Delete key act on the row at that index.
 */
import ListItemButton from '@mui/material/ListItemButton'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef, useState } from 'react'
import { marca } from '#nav/keyboard/marcas'
import { buscar } from '#registry'
import { MarcoDialogo } from '#ui/dialogs/MarcoDialogo'
import { BotonIcono } from '#ui/fields/BotonIcono'
import { Icono } from '#ui/text/Icono'
import { enRenglones } from '#ui/text/recorte'
import type { PantallaPendiente } from './PantallaPendiente'
import {
  antiguedadPendiente,
  cerrarTodosPendientes,
  descartarPendiente,
  iconoDePendiente,
} from './pendientes'

/**
 * The row's own button shows no focus ring, because the row that holds the focus is the
 * `aria-current` one and is outlined as a whole.
 */
const Lista = styled('ul')(({ theme: { palette } }) => ({
  display: 'grid',
  gap: 6,
  margin: 0,
  padding: '0 14px',
  listStyle: 'none',
  '& li': {
    display: 'flex',
    alignItems: 'center',
    paddingRight: 6,
    border: `1px solid ${palette.marca.contorno}`,
    borderRadius: 12,
    background: palette.background.paper,
    overflow: 'hidden',
  },
  '& li[aria-current]': {
    borderColor: palette.primary.main,
    outline: `1px solid ${palette.primary.main}`,
    background: palette.marca.suave,
    color: palette.marca.enSuave,
  },
  '& li > .MuiButtonBase-root:first-of-type': { outline: 'none' },
  '& .insignia': {
    display: 'grid',
    placeItems: 'center',
    flexShrink: 0,
    width: 32,
    height: 32,
    marginRight: 12,
    borderRadius: '50%',
    background: palette.marca.suave,
    color: palette.marca.enSuave,
  },
  '& li[aria-current] .insignia': { background: palette.background.paper, color: palette.primary.main },
  '& .textos': { minWidth: 0, overflowWrap: 'anywhere' },
  '& .nombre': { fontWeight: 600 },
  '& .nombre::first-letter': { textTransform: 'uppercase' },
  '& .detalle': { fontSize: 13, opacity: 0.85 },
  '& .textos > *': {
    ...enRenglones(2),
  },
}))

const Vacia = styled('p')({ margin: 0, padding: '32px 20px', textAlign: 'center' })

interface PropsFila {
  pendiente: PantallaPendiente
  seleccionada: boolean
  alElegir: () => void
  alRetomar: () => void
}

function FilaPendiente({ pendiente, seleccionada, alElegir, alRetomar }: PropsFila) {
  const { titulo, subtitulo } = pendiente
  // An empty subtitle drops out, so that the age then stands alone without a leading dot.
  const detalle = [subtitulo, antiguedadPendiente(pendiente)].filter(Boolean).join(' · ')
  const icono = iconoDePendiente(pendiente)
  // `false` would be written out as an attribute, and `li[aria-current]` would then match unchosen
  // rows too; `undefined` leaves it out. In React `onFocus` bubbles, so reaching the discard
  // button chooses the row as well.
  return (
    <li aria-current={seleccionada || undefined} onFocus={alElegir}>
      <ListItemButton component="button" {...marca('tarjeta', titulo, icono)} onClick={alRetomar}>
        <span className="insignia">
          <Icono nombre={icono} tamano={18} />
        </span>
        <span className="textos">
          <span className="nombre">{titulo}</span>
          <span className="detalle">{detalle}</span>
        </span>
      </ListItemButton>
      <BotonIcono
        icono="close_rounded"
        etiqueta="Descartar"
        tamano={18}
        alPresionar={() => descartarPendiente(pendiente)}
      />
    </li>
  )
}

/** Half-done screens, to go on with one or to let it go. The focus walks through the list with the arrows. */
export const HojaPendientes = observer(({ cerrar }: { cerrar: () => void }) => {
  const servicio = buscar('ServicioPendientes')
  const { lista } = servicio
  const [elegida, setElegida] = useState(0)
  const filas = useRef<HTMLUListElement>(null)
  // The list may have shrunk since the choice. If the last of three rows is discarded, min(2, 1)
  // picks the new last one. An empty list gives -1, and `actual` is undefined.
  const seleccion = Math.min(elegida, lista.length - 1)
  const actual = lista[seleccion]

  // Finds the first child of each row, its main button, so the arrows pass over the discard
  // buttons. It sets no state itself: the row's `onFocus` does that.
  const enfocar = (indice: number) =>
    filas.current?.querySelectorAll<HTMLElement>('li > :first-child')[indice]?.focus()
  // Goes round at both ends. In a list of three, up from the first is (0 - 1 + 3) % 3 = 2, and
  // down from the last is (2 + 1 + 3) % 3 = 0. Without adding the length the first would give -1.
  const mover = (paso: number) => lista.length && enfocar((seleccion + paso + lista.length) % lista.length)
  const retomar = (pendiente: PantallaPendiente) => {
    cerrar()
    servicio.retomar(pendiente)
  }
  // The row that had the focus may just have been discarded.
  useEffect(() => {
    // Without a dependency list this runs after every render, so it must leave a focus that is
    // already inside the list where it is.
    if (lista.length && !filas.current?.contains(document.activeElement)) enfocar(seleccion)
  })

  return (
    <MarcoDialogo
      titulo="Pantallas en segundo plano"
      icono="layers_outlined"
      cerrar={cerrar}
      ancho={560}
      sinMargen
      otras={
        lista.length
          ? [{ etiqueta: 'Cerrar todo', alPresionar: cerrarTodosPendientes, destructiva: true }]
          : []
      }
      principal={actual && { etiqueta: 'Retomar', alPresionar: () => retomar(actual) }}
      cancelar="Cerrar"
      atajos={[
        { tecla: 'ArrowDown', etiqueta: 'Siguiente', accion: () => mover(1), enBarra: false },
        { tecla: 'ArrowUp', etiqueta: 'Anterior', accion: () => mover(-1), enBarra: false },
        ...(actual
          ? [{ tecla: 'Delete', etiqueta: 'Descartar', accion: () => descartarPendiente(actual) }]
          : []),
        { tecla: 'F12', etiqueta: 'Cerrar', accion: cerrar, enBarra: false },
      ]}
    >
      {lista.length === 0 && <Vacia>No hay pantallas en segundo plano</Vacia>}
      <Lista ref={filas}>
        {lista.map((pendiente, indice) => (
          <FilaPendiente
            key={pendiente.id}
            pendiente={pendiente}
            seleccionada={indice === seleccion}
            alElegir={() => setElegida(indice)}
            alRetomar={() => retomar(pendiente)}
          />
        ))}
      </Lista>
    </MarcoDialogo>
  )
})
