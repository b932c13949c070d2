/*
 * Draws the filter bar over the product list: chips for stock, one for the price range, and the
 * choices of department and order. It keeps no state of its own: values are read from
 * ControladorListaArticulos, and each press calls one of its methods, after which the observers
 * draw the new values. Elecciones is a component apart, so that on a wide screen it can stand
 * outside the bar.
 */
import Chip from '@mui/material/Chip'
import { styled } from '@mui/material/styles'
import { observer } from 'mobx-react-lite'
import { marca } from '#nav/keyboard/marcas'
import { Boton } from '#ui/campos/Boton'
import { Desplegable } from '#ui/campos/Desplegable'
import { pista } from '#ui/pistas'
import { porTema } from '#ui/porTema'
import { Icono } from '#ui/textos/Icono'
import { type ClaveOrden, FILTROS_STOCK, type FiltroStock, ORDENES, TODOS_LOS_DEPTOS } from '../consultaLista'
import { seVeCosto } from '../visibilidad'
import type { ControladorListaArticulos } from './ControladorListaArticulos'

/** A row that scrolls sideways on a phone. */
export const Tira = styled('div')(
  porTema(({ palette }) => ({
    display: 'flex',
    alignItems: 'center',
    gap: 6,
    flexShrink: 0,
    minHeight: 36,
    minWidth: 0,
    // Room for the focus ring.
    padding: 2,
    margin: '-2px -2px -4px',
    overflowX: 'auto',
    scrollbarWidth: 'none',
    fontSize: 12.5,
    color: palette.text.secondary,
    '& > *': { flexShrink: 0 },
    '& .cuenta': { marginLeft: 6, fontVariantNumeric: 'tabular-nums', opacity: 0.75 },
    '& .eleccion': { width: 172 },
  })),
)

/**
 * Relevance is offered only during a search, as without one there is nothing to measure it by.
 * Object.entries gives its keys as plain strings, hence the cast.
 */
const opcionesOrden = (buscando: boolean) =>
  Object.entries(ORDENES)
    .filter(([clave]) => clave !== 'relevancia' || buscando)
    .map(([valor, { etiqueta }]) => ({ valor: valor as ClaveOrden, etiqueta }))

/** Department and order of the list. */
export const Elecciones = observer(({ lista }: { lista: ControladorListaArticulos }) => {
  // With one department there is nothing to choose, so the field is left out, unless one is
  // already set: then it has to stay, or nobody could see that and go back to all. The methods are
  // handed over without their object, so they mustn't depend on how they are called.
  const { departamento, departamentos } = lista
  return (
    <>
      {(departamentos.length > 1 || departamento !== TODOS_LOS_DEPTOS) && (
        <div className="eleccion">
          <Desplegable
            compacto
            icono="category_outlined"
            pista="Departamento"
            valor={departamento}
            opciones={[{ valor: TODOS_LOS_DEPTOS, etiqueta: 'Todos los deptos' }, ...departamentos]}
            alCambiar={lista.fijarDepartamento}
          />
        </div>
      )}
      <div className="eleccion">
        <Desplegable
          compacto
          icono="swap_vert"
          pista="Ordenar listado"
          valor={lista.ordenEfectivo}
          opciones={opcionesOrden(lista.consulta.trim() !== '')}
          alCambiar={lista.fijarOrden}
        />
      </div>
    </>
  )
})

interface PropsFiltros {
  lista: ControladorListaArticulos
  /** Then department and order stand elsewhere. */
  ancha: boolean
}

/** Stock and price; on a narrow screen everything else, too. */
export const BarraFiltros = observer(({ lista, ancha }: PropsFiltros) => {
  const { conteosStock, filtroStock, rangoPrecio } = lista
  const filtros = (Object.keys(FILTROS_STOCK) as FiltroStock[]).filter(
    clave =>
      clave === 'todos' ||
      clave === filtroStock ||
      (conteosStock[clave] > 0 && (clave !== 'sin_costo' || seVeCosto())),
  )
  return (
    // As high as with "Limpiar" in it, or the list would jump with the first letter.
    <Tira role="toolbar" aria-label="Filtros" style={{ minHeight: 40 }}>
      {filtros.map(clave => (
        <Chip
          key={clave}
          {...marca('interruptor', FILTROS_STOCK[clave].etiqueta)}
          clickable
          aria-pressed={clave === filtroStock}
          color={clave === filtroStock ? 'primary' : 'default'}
          label={
            <>
              {FILTROS_STOCK[clave].etiqueta}
              <span className="cuenta">{conteosStock[clave]}</span>
            </>
          }
          onClick={() => lista.fijarFiltroStock(clave)}
        />
      ))}
      <Chip
        {...marca('boton', 'Cambiar rango de precio')}
        {...pista('Cambiar rango de precio')}
        clickable
        color={rangoPrecio === 'todos' ? 'default' : 'primary'}
        icon={<Icono nombre="sell_outlined" tamano={16} />}
        label={`Precio: ${rangoPrecio === 'todos' ? 'Todos' : `$${rangoPrecio}`}`}
        onClick={lista.ciclarRangoPrecio}
      />
      {!ancha && <Elecciones lista={lista} />}
      {lista.filtrosActivos.length > 0 && (
        <Boton
          variante="texto"
          icono="filter_alt_off_outlined"
          etiqueta="Limpiar"
          alPresionar={lista.limpiarFiltros}
        />
      )}
    </Tira>
  )
})
