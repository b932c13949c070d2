import { observer } from 'mobx-react-lite'
import type { Articulo } from '#business/article/Articulo'
import { seVeCosto } from '#business/article/visibilidad'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { cantidadReponer, hayQuePedir } from '../reabasto'
import { aPedido } from './aPedido'

const costo = (articulo: Articulo) => cantidadReponer(articulo) * articulo.precioCompra

const nuevaLista = () =>
  new ListaFiltrada<Articulo>({
    fuente: () => {
      const { todos, cargada } = buscar('ListaArticulos')
      return { todos: todos.filter(hayQuePedir), cargada }
    },
    texto: ({ nombre, sku }) => [nombre, sku],
  })

/** What the money set aside for reinvestment should buy. */
export default observer(function PantallaListaReinversion() {
  const lista = useControlador('ListaReinversion', nuevaLista)
  return (
    <PaginaLista
      lista={lista}
      titulo="Lista de reinversión"
      icono="shopping_cart_outlined"
      registros={['artículo', 'artículos']}
      pista="Buscar por nombre o SKU"
      accionesMarcados={[
        aPedido((articulo: Articulo) => ({ articulo, cantidad: Math.max(1, cantidadReponer(articulo)) })),
      ]}
      nombre={({ nombre }) => nombre}
      dibujar={articulo => (
        <FilaLista
          icono="inventory_2_outlined"
          titulo={articulo.nombre || 'Artículo'}
          datos={[
            articulo.sku && `SKU ${articulo.sku}`,
            `Stock ${formatearCantidad(articulo.stock)} / Mín ${formatearCantidad(articulo.stockMinimo)}`,
          ]}
          cifra={`${formatearCantidad(cantidadReponer(articulo))} pzas`}
          estado={seVeCosto() && formatearDinero(costo(articulo))}
        />
      )}
      pie={articulos =>
        seVeCosto() && `Reponer: ${formatearDinero(articulos.reduce((suma, uno) => suma + costo(uno), 0))}`
      }
      vacio={{
        icono: 'inventory_2_outlined',
        titulo: 'Nada por reponer',
        mensaje: 'Ningún artículo bajo stock mínimo.',
      }}
    />
  )
})
