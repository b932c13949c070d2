/*
 * Shows the whole taxonomy as a searchable tree that can be worked by mouse or by keyboard. The
 * controller holds what is open and what is sought and derives the rows; the page hands these to a
 * virtual list and sends presses and keys back to it. The keyboard part remembers the row that
 * last had the focus, and shortcuts and arrows act on that one. With nothing in the catalogue, a
 * card for the first department takes the place of search and list.
 */
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { type FocusEvent, type KeyboardEvent, useRef } from 'react'
import { useAtajos } from '#nav/keyboard/useAtajos'
import { useControlador } from '#nav/routes/pagina'
import { CampoBuscador } from '#ui/fields/CampoBuscador'
import { ListaVirtual } from '#ui/lists/ListaVirtual'
import type { ManejoLista } from '#ui/lists/ManejoLista'
import { TarjetaEstadoVacio } from '#ui/lists/TarjetaEstadoVacio'
import type { AccionEncabezado } from '#ui/pages/accionesEncabezado'
import { EncabezadoPagina } from '#ui/pages/EncabezadoPagina'
import { ANCHO_MAXIMO, usePantallaAngosta } from '#ui/pantalla'
import { crearEnCatalogo, crearNodo, editarNodo, eliminarNodo, quitarDelCatalogo } from '../accionesTaxonomia'
import { TODOS_LOS_DEPARTAMENTOS } from '../destinos'
import type { NodoTaxonomia } from '../NodoTaxonomia'
import { ControladorJerarquiaEtiquetas, type FilaArbol } from './ControladorJerarquiaEtiquetas'
import { FilaTaxonomia } from './FilaTaxonomia'
import { LeyendaNiveles } from './LeyendaNiveles'
import { agregarEn, moverEn } from './opcionesFila'

/**
 * The zero basis and minHeight 0, here and on the list, let both shrink to the room that is left,
 * so the list scrolls within itself; without them a flex child would not get smaller than its
 * content.
 */
const Area = styled('main')({
  flex: '1 1 0',
  minHeight: 0,
  display: 'flex',
  flexDirection: 'column',
  gap: 6,
  width: '100%',
  maxWidth: ANCHO_MAXIMO,
  margin: '0 auto',
  padding: '8px 10px 0',
  '@media (min-width: 768px)': { padding: '10px 16px 0' },
  '& .lista': { flex: '1 1 0', minHeight: 0, display: 'flex', ['--redondeo' as string]: '8px' },
})

/**
 * The row over the global groups has no record and so no name of its own.
 */
const nombreDe = ({ nodo }: FilaArbol) => nodo?.nombre ?? TODOS_LOS_DEPARTAMENTOS

/** The keys of the tree: they mean the record on which the cursor was last. */
function useTeclasArbol(jerarquia: ControladorJerarquiaEtiquetas) {
  const lista = useRef<ManejoLista>(null)
  // Holds the row's key and not its index, which would point to another record once a branch opens
  // or a search narrows the rows. Empty until a row has had the focus. As a ref it changes without
  // drawing the page again.
  const actual = useRef('')
  const { filas } = jerarquia

  // Searched anew at each key press: if the remembered record is no longer among the rows, nothing
  // is found and the key does nothing.
  const filaActual = () => filas.find(fila => fila.clave === actual.current)
  // Wraps an action that needs a record, so it is skipped on the row over the global groups as
  // well as when there is no current row.
  const conActual = (accion: (nodo: NodoTaxonomia) => unknown) => () => {
    const nodo = filaActual()?.nodo
    return nodo && accion(nodo)
  }
  const agregarDentro = () => {
    // Checks the row and not its record, unlike conActual: on the row over the global groups
    // agregarEn has to be called with undefined, just as that row's own add button does.
    const fila = filaActual()
    return fila && agregarEn(jerarquia, fila.nodo)
  }
  useAtajos(10, [
    { tecla: 'F2', accion: () => crear(jerarquia), etiqueta: 'Crear' },
    { tecla: '+', accion: agregarDentro, etiqueta: 'Agregar dentro' },
    { tecla: 'e', accion: conActual(editarNodo), etiqueta: 'Editar' },
    { tecla: 'm', accion: conActual(nodo => moverEn(jerarquia, nodo)), etiqueta: 'Mover a…' },
    { tecla: 'Delete', accion: conActual(eliminarNodo), etiqueta: 'Eliminar' },
  ])

  /** From the search the keys lead into the tree: each record in it has keys of its own. */
  const alArbol = useRef({
    tecla({ key }: KeyboardEvent) {
      // Arrow down and Enter go from the search field to the list; for other keys false comes back
      // and nothing is moved. The list may not be mounted, hence the optional call.
      if (key !== 'ArrowDown' && key !== 'Enter') return false
      lista.current?.enfocar()
      return true
    },
  })

  /** As in any tree: right opens, left closes and then leads up. */
  const teclear = (evento: KeyboardEvent) => {
    const fila = filaActual()
    // Only keys pressed on the row element itself count. Those from a button inside a row bubble
    // up to here, too, but their target has no data-indice, so they keep their usual meaning.
    if (!fila || (evento.target as HTMLElement).dataset.indice === undefined) return
    if (evento.key === 'ArrowRight' && fila.hijos) jerarquia.abrir(fila.clave)
    else if (evento.key === 'ArrowLeft') {
      // With Gorras open inside Ropa, the first press to the left closes Gorras and the second
      // takes the cursor to Ropa. A record without a parent stays where it is. The parent is found
      // in the list by its UUID, which is also its row's key.
      const padre = fila.nodo && jerarquia.arbol.padre(fila.nodo)
      if (fila.abierta) jerarquia.abrir(fila.clave, false)
      else if (padre && lista.current?.mostrar(padre.idUuid)) lista.current.enfocar()
    } else return
    // Reached only for an arrow that was dealt with, as other keys have returned by now; it keeps
    // the browser from scrolling as well.
    evento.preventDefault()
  }
  const enfocar = ({ target }: FocusEvent) => {
    // React's focus events bubble, so one handler on the wrapper serves all rows. Looking upwards
    // from the target makes a focused button count for its row.
    const indice = target.closest<HTMLElement>('[data-indice]')?.dataset.indice
    // The index belongs to the rows of this render: "3" becomes the key of filas[3]. Focus outside
    // any row leaves the last one in place.
    if (indice !== undefined) actual.current = filas[Number(indice)]?.clave ?? ''
  }
  return { lista, alArbol, teclear, enfocar }
}

async function crear(jerarquia: ControladorJerarquiaEtiquetas) {
  // Nothing comes back when no record was made, and the tree stays as it is. Otherwise mostrar
  // opens the way to the new one and ends a search that would hide it.
  const nuevo = await crearEnCatalogo()
  if (nuevo) jerarquia.mostrar(nuevo)
}

/**
 * Built during the page's render, which is observed, so icons and labels follow the controller's
 * state. Its methods can be passed without a wrapper because the controller binds them to itself.
 */
const accionesDeArbol = (jerarquia: ControladorJerarquiaEtiquetas): AccionEncabezado[] => [
  {
    icono: 'add',
    etiqueta: 'Crear',
    // While there is nothing, the way to the first one stands in the middle of the page.
    estilo: jerarquia.vacio ? 'destacado' : 'principal',
    alPresionar: () => crear(jerarquia),
  },
  { icono: 'remove', etiqueta: 'Quitar', alPresionar: quitarDelCatalogo },
  {
    icono: jerarquia.mostrarOcultos ? 'visibility' : 'visibility_off_outlined',
    etiqueta: jerarquia.mostrarOcultos ? 'Ocultar ocultos' : 'Mostrar ocultos',
    alPresionar: jerarquia.alternarOcultos,
  },
  {
    icono: jerarquia.hayAbiertos ? 'unfold_less' : 'unfold_more',
    etiqueta: jerarquia.hayAbiertos ? 'Contraer todo' : 'Expandir todo',
    alPresionar: jerarquia.alternarTodos,
  },
]

/** Departments, categories, groups and tags of the catalogue, in their order. */
export default observer(function PantallaEtiquetasArticulos() {
  const jerarquia = useControlador('ControladorJerarquiaEtiquetas', () => new ControladorJerarquiaEtiquetas())
  const { lista, alArbol, teclear, enfocar } = useTeclasArbol(jerarquia)
  // Narrow rows are 54 px high and not 42: stacked, up to two lines of name and one of details at
  // 16 px each take 48. The search field then doesn't take the focus by itself, either.
  const angosta = usePantallaAngosta()
  // `hijos` counts only children in view: a category whose groups are all hidden has 0 and opens
  // for editing while hidden ones aren't shown. The row over the global groups does nothing when
  // it is empty.
  const alternar = ({ clave, abierta, hijos, nodo }: FilaArbol) =>
    hijos ? jerarquia.abrir(clave, !abierta) : nodo && editarNodo(nodo)

  return (
    <>
      <EncabezadoPagina
        titulo="Etiquetas de artículos"
        icono="sell_outlined"
        enLinea={1}
        acciones={accionesDeArbol(jerarquia)}
      />
      <Area>
        {jerarquia.vacio ? (
          <TarjetaEstadoVacio
            icono="apartment_outlined"
            titulo="No hay departamentos, categorías ni grupos"
            mensaje="Con ellos encuentras un artículo por lo que es, y filtras la lista por marca, medida o color."
            textoBoton="Crear departamento"
            iconoBoton="add"
            alPulsar={() => crearNodo('departamento')}
          />
        ) : (
          <>
            <CampoBuscador
              valor={jerarquia.texto}
              alCambiar={jerarquia.buscar}
              pista="Buscar en todo el directorio"
              lista={alArbol}
              autoFocus={!angosta}
              compacto
            />
            <LeyendaNiveles />
            {/* biome-ignore lint/a11y/noStaticElementInteractions: keys that the list in it leaves */}
            <div className="lista" onKeyDown={teclear} onFocus={enfocar}>
              <ListaVirtual
                ref={lista}
                etiqueta="Departamentos, grupos y etiquetas"
                elementos={jerarquia.filas}
                clave={fila => fila.clave}
                nombre={nombreDe}
                alto={angosta ? 54 : 42}
                separacion={0}
                reiniciarCon={jerarquia.texto}
                alAbrir={alternar}
                dibujar={fila => <FilaTaxonomia fila={fila} jerarquia={jerarquia} />}
                vacio={
                  <TarjetaEstadoVacio
                    icono="search_off"
                    titulo="Sin resultados"
                    mensaje={`Nada se llama «${jerarquia.texto.trim()}».`}
                    textoBoton="Limpiar búsqueda"
                    alPulsar={() => jerarquia.buscar('')}
                  />
                }
              />
            </div>
          </>
        )}
      </Area>
    </>
  )
})
