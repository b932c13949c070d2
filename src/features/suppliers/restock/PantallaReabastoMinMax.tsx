/*
 * Lists the articles to buy again and lets the user search them, filter them by brand, copy them
 * as text or put marked ones on a supplier order. The controller computes the rows from the
 * article list and the spare part records, and its filtered list feeds the page with them. Rows,
 * footer and copied text all work on those same rows, and each asks `seVeCosto` before it shows
 * money.
 */
import { computed, makeObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { RetratoArticulo } from '#business/article/RetratoArticulo'
import { seVeCosto } from '#business/article/visibilidad'
import { obtenerRefacciones } from '#features/autoparts/IndiceRefacciones'
import { abrirDetalleArticulo } from '#features/catalogue/puertas'
import { moduloEnUso } from '#nav/access/moduloEnUso'
import { useControlador } from '#nav/routes/pagina'
import { buscar } from '#registry'
import { copiarTexto } from '#ui/dialogs/avisos'
import { FilaLista } from '#ui/lists/FilaLista'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { PaginaLista } from '#ui/lists/PaginaLista'
import { formatearCantidad, formatearDinero } from '#ui/text/formato'
import { textoYaPedido } from '../orders/puertas'
import { calcularReabasto, type RenglonReabasto, SIN_MARCA } from '../reabasto'
import { aPedido } from './aPedido'

/** What runs short, by the brand of its maker, and what it takes to fill up. */
class ControladorReabasto {
  readonly lista = new ListaFiltrada<RenglonReabasto>({
    // Read through a function and not stored, so the list works with the current rows and load
    // state of `ListaArticulos`. The rows are computed here, while `cargada` and `falla` pass
    // through unchanged.
    fuente: () => {
      const { cargada, falla } = buscar('ListaArticulos')
      return { todos: this.renglones, cargada, falla }
    },
    clave: ({ articulo }) => articulo.idUuid,
    texto: ({ articulo, marca, numeroParte }) => [
      articulo.nombre,
      articulo.sku,
      articulo.codigoBarras,
      marca,
      numeroParte,
    ],
    elecciones: [
      {
        clave: 'marca',
        etiqueta: 'Filtrar por marca de pieza',
        todos: 'Todas las marcas',
        // Parts without a brand give a blank value here, so the `SIN_MARCA` marker isn't offered
        // as if it were a maker.
        valor: ({ marca }) => (marca === SIN_MARCA ? '' : marca),
      },
    ],
  })

  constructor() {
    // The key is named in the type arguments because `renglones` is private and TypeScript would
    // refuse it otherwise. As a computed it is worked out again only when the articles or other
    // observables it read change, not on each read while something observes it.
    makeObservable<this, 'renglones'>(this, { renglones: computed })
  }

  private get renglones(): readonly RenglonReabasto[] {
    const refacciones = obtenerRefacciones()
    return calcularReabasto(buscar('ListaArticulos').todos, articulo => refacciones.fichaDe(articulo))
  }
}

/** What nobody knows the cost of isn't had for nothing. */
function inversion(renglones: readonly RenglonReabasto[]) {
  // Rows without a cost add nothing to the sum, so they are counted beside it: costs of 100, 0 and
  // 50 give a total of 150 and "1 sin costo". With no such row that part is left out.
  const total = renglones.reduce((suma, renglon) => suma + renglon.inversion, 0)
  const sinCosto = renglones.filter(renglon => renglon.inversion <= 0).length
  return `Inversión est.: ${formatearDinero(total)} sin IVA${sinCosto ? ` · ${sinCosto}\u00a0sin\u00a0costo` : ''}`
}

/** Its supplier knows the part by its maker's number, the shop by its own. */
const comoSePide = ({ articulo: { nombre, sku }, numeroParte }: RenglonReabasto) =>
  [nombre, sku.trim() && `(SKU ${sku.trim()})`, numeroParte && `#${numeroParte}`].filter(Boolean).join(' ')

/**
 * Builds one text line per row, then a heading with the number of rows. `Boolean` filters out the
 * parts that don't apply, so no separator is left dangling: without a visible cost a line ends at
 * "Pedir: 3".
 */
async function copiar(renglones: readonly RenglonReabasto[]) {
  const lineas = renglones.map(renglon => {
    const { marca, cantidadPedir, inversion: costo } = renglon
    // Two conditions: the user may see costs, and there is one. An unknown cost is left out here,
    // whereas the row on screen says "Sin costo".
    const estimado = seVeCosto() && costo > 0 && `Costo est: ${formatearDinero(costo)}`
    return [`- [${marca}] ${comoSePide(renglon)}`, `Pedir: ${cantidadPedir}`, estimado]
      .filter(Boolean)
      .join(' · ')
  })
  const pedido = [`Pedido sugerido (${lineas.length} piezas):`, ...lineas]
  await copiarTexto(pedido.join('\n'), 'Pedido sugerido copiado.')
}

/**
 * Must stay an observer: it reads `lista.visibles` while rendering, and the copy action would
 * otherwise not be enabled or disabled as the filter changes.
 */
export default observer(function PantallaReabastoMinMax() {
  const { lista } = useControlador('ControladorReabasto', () => new ControladorReabasto())
  return (
    <PaginaLista
      lista={lista}
      titulo="Pedido sugerido (Mín/Máx)"
      icono="shopping_bag_outlined"
      registros={['artículo', 'artículos']}
      pista="Buscar por nombre, SKU, marca o número de parte"
      bajoBuscador={<small>Lo que llegó a su mínimo, para tener el doble.</small>}
      acciones={[
        {
          icono: 'copy_all',
          etiqueta: 'Copiar pedido al portapapeles',
          habilitado: lista.visibles.length > 0,
          // Copies what search and brand filter leave in view, whatever is marked. The order
          // action beside it gets the marked rows instead.
          alPresionar: () => copiar(lista.visibles),
        },
      ]}
      accionesMarcados={[
        aPedido(({ articulo, cantidadPedir: cantidad }: RenglonReabasto) => ({ articulo, cantidad })),
      ]}
      nombre={({ articulo }) => articulo.nombre}
      alAbrir={({ articulo }) => abrirDetalleArticulo(articulo)}
      completas
      dibujar={({ articulo, marca, numeroParte, ubicacion, cantidadPedir, inversion: costo }) => (
        <FilaLista
          inicio={<RetratoArticulo comoSigno articulo={articulo} lado={32} />}
          titulo={marca === SIN_MARCA ? articulo.nombre : `${articulo.nombre} (${marca})`}
          datos={[
            numeroParte && `#${numeroParte}`,
            textoYaPedido(articulo),
            `Stock ${formatearCantidad(articulo.stock)} / Mín ${formatearCantidad(articulo.stockMinimo)}`,
            articulo.sku && `SKU ${articulo.sku}`,
            ubicacion && `${moduloEnUso('ubicacion_gavetas') ? 'Gaveta' : 'Ubic.'} ${ubicacion}`,
          ]}
          cifra={`Pedir ${cantidadPedir}`}
          estado={seVeCosto() && (costo > 0 ? formatearDinero(costo) : 'Sin costo')}
        />
      )}
      pie={renglones => seVeCosto() && inversion(renglones)}
      vacio={{
        icono: 'shopping_bag_outlined',
        titulo: 'Nada por pedir',
        mensaje: 'Sin artículos bajo stock mínimo.',
      }}
    />
  )
})
