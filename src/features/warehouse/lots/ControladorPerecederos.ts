/*
 * Joins each batch that still holds something with its product, its full name, its grade and its
 * freshness, and offers the result as a searchable list. The rows are derived from the lists of
 * batches, products and variants and aren't stored, so a change in those reaches the page through
 * MobX.
 */
import { makeAutoObservable } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { nombreConVariante } from '#business/article/VarianteProducto'
import { calcularFrescura, FRESCURAS, type SemaforoFrescura } from '#business/goods/frescura'
import { obtenerLotes } from '#business/goods/ListaLotes'
import type { Lote } from '#business/goods/Lote'
import { obtenerListaVariantes } from '#features/catalogue/ListaVariantes'
import { buscar } from '#registry'
import { hoy } from '#ui/hoy'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'

export interface LotePerecedero {
  lote: Lote
  articulo: Articulo
  /** With its size, where the batch is of one. */
  nombre: string
  /** That of its product, until somebody grades the batch itself. */
  calidad: string
  frescura: SemaforoFrescura
}

/**
 * Urgency is the order in which FRESCURAS declares its colours; reordering its keys reorders the
 * page.
 */
const ORDEN = Object.keys(FRESCURAS)

/** The batches of goods that don't keep, those first that must go today. */
export class ControladorPerecederos {
  /**
   * The source is a function, so the getter below is read when the list needs it and not while the
   * object is still being built.
   */
  readonly lista = new ListaFiltrada<LotePerecedero>({
    fuente: () => ({
      todos: this.perecederos,
      cargada: obtenerLotes().cargada,
      falla: obtenerLotes().falla,
    }),
    clave: ({ lote }) => lote.idUuid,
    texto: ({ articulo, nombre, calidad }) => [nombre, articulo.sku, articulo.codigoBarras, calidad],
    ordenes: { frescura: { etiqueta: 'Primero lo urgente', por: ({ frescura }) => ORDEN.indexOf(frescura) } },
    filtros: [{ clave: 'rematar', etiqueta: 'Rematar hoy', pasa: ({ frescura }) => frescura !== 'verde' }],
  })

  constructor() {
    // The list is left as it is, while the getter becomes a computed value that is worked out
    // again only when something it read changes.
    makeAutoObservable(this, { lista: false })
  }

  private get perecederos(): LotePerecedero[] {
    // A set, since a product with three batches would otherwise be asked for them three times and
    // show nine rows.
    const articulos = new Set(
      obtenerLotes().todos.flatMap(({ articulo, existencia }) => (existencia > 0 ? articulo : [])),
    )
    return [...articulos].flatMap(uuid => {
      const articulo = buscar('ListaArticulos').porUuid(uuid)
      // Products that aren't in the list, or aren't marked as perishable, contribute no rows.
      if (!articulo?.perecedero) return []
      return obtenerLotes()
        .quedan(articulo)
        .map(lote => ({
          lote,
          articulo,
          nombre: nombreConVariante(
            articulo.nombre,
            lote.variante ? obtenerListaVariantes().porUuid(lote.variante) : undefined,
          ),
          calidad: lote.calidad || articulo.calidad,
          frescura: calcularFrescura(lote, articulo.vidaUtilDias, hoy()),
        }))
    })
  }
}
