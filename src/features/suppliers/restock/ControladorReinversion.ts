import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import type { Articulo } from '#business/article/Articulo'
import { mensajeDeError } from '#data/cloud/errores'
import { redondear2 } from '#data/database/valores'
import { gananciaPorArticulo } from '#features/sales/puertas'
import { cargarIngresos } from '#features/warehouse/puertas'
import { buscar } from '#registry'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { ultimosDias } from '#ui/ultimosDias'
import { cantidadReponer, hayQuePedir } from '../reabasto'

/** What was earned earlier has long found its way. */
const DIAS = 30

interface RenglonCompra {
  readonly articulo: Articulo
  readonly cantidad: number
  readonly costo: number
  /** Its own profit buys more of it; else it runs short. */
  readonly crece: boolean
}

interface Movido {
  readonly utilidad: number
  readonly vendidas: number
  readonly recibidas: number
}

/** What a product earned and set aside, less what its stock has grown by since: that is bought already. */
export const apartado = (precioCompra: number, { utilidad, vendidas, recibidas }: Movido): number =>
  redondear2(Math.max(0, utilidad - Math.max(0, recibidas - vendidas) * precioCompra))

/** What to buy: more of what sets its profit aside, and what runs short. */
export class ControladorReinversion {
  private ganancias: Awaited<ReturnType<typeof gananciaPorArticulo>> = new Map()
  /** Why nobody knows yet what has been earned: in a large shop that takes a while for the first time. */
  espera = ''
  private falla: string | undefined
  readonly #soltar: () => void
  readonly #dias = ultimosDias(DIAS)
  readonly lista = new ListaFiltrada<RenglonCompra>({
    fuente: () => {
      const todos = [...this.porCrecer, ...this.porReponer]
      // What runs short is known sooner.
      const articulos = buscar('ListaArticulos')
      const cargada = articulos.cargada && (todos.length > 0 || !this.espera)
      if (articulos.falla) return { todos, cargada, falla: articulos.falla }
      return { todos, cargada, falla: this.falla, reintentar: this.cargar }
    },
    clave: ({ articulo, crece }) => `${articulo.idUuid}${crece ? '+' : ''}`,
    texto: ({ articulo: { nombre, sku, codigoBarras } }) => [nombre, sku, codigoBarras],
    filtros: [
      { clave: 'todos', grupo: 'bloque', etiqueta: 'Todos' },
      { clave: 'crecer', grupo: 'bloque', etiqueta: 'Crecer', pasa: ({ crece }) => crece },
      { clave: 'reponer', grupo: 'bloque', etiqueta: 'Reponer', pasa: ({ crece }) => !crece },
    ],
  })

  constructor() {
    makeAutoObservable<this, 'ganancias'>(
      this,
      { lista: false, ganancias: observableRef },
      { autoBind: true },
    )
    // Nobody adds up sales for a shop in which no product sets anything aside.
    this.#soltar = reaction(
      () => this.apartan,
      apartan => {
        if (apartan) void this.cargar()
      },
      { fireImmediately: true },
    )
  }

  alCerrar() {
    this.#soltar()
  }

  private get apartan(): boolean {
    return buscar('ListaArticulos').todos.some(articulo => articulo.separarGananciaInventario)
  }

  async actualizar() {
    if (this.apartan) await this.cargar()
  }

  private async cargar() {
    this.espera = 'leyendo lo vendido…'
    this.falla = undefined
    try {
      const [ganancias] = await Promise.all([gananciaPorArticulo(this.#dias), cargarIngresos()])
      runInAction(() => {
        this.ganancias = ganancias
        this.espera = ''
      })
    } catch (error) {
      runInAction(() => {
        this.espera = 'no se pudo leer lo vendido'
        this.falla = `No se pudo leer lo vendido: ${mensajeDeError(error, 'inténtalo otra vez')}`
      })
    }
  }

  private get porCrecer(): readonly RenglonCompra[] {
    const { ganancias } = this
    const { desde } = this.#dias
    if (!ganancias.size) return []
    return buscar('ListaArticulos').todos.flatMap(articulo => {
      const ganancia = articulo.separarGananciaInventario ? ganancias.get(articulo.idUuid) : undefined
      const { precioCompra, esServicio } = articulo
      if (!ganancia || esServicio || !(precioCompra > 0)) return []
      const recibidas = buscar('ServicioIngresos').recibidasDesde(articulo, desde)
      const cantidad = Math.floor(apartado(precioCompra, { ...ganancia, recibidas }) / precioCompra)
      return cantidad ? [{ articulo, cantidad, costo: cantidad * precioCompra, crece: true }] : []
    })
  }

  private get porReponer(): readonly RenglonCompra[] {
    return buscar('ListaArticulos')
      .todos.filter(hayQuePedir)
      .flatMap(articulo => {
        const cantidad = cantidadReponer(articulo)
        // Right at its minimum it lacks nothing.
        return cantidad ? [{ articulo, cantidad, costo: cantidad * articulo.precioCompra, crece: false }] : []
      })
  }
}

export const sumarCosto = (renglones: readonly RenglonCompra[], deCrecer: boolean) =>
  renglones.reduce((suma, { crece, costo }) => suma + (crece === deCrecer ? costo : 0), 0)
