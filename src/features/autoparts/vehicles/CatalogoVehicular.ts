/*
 * Holds the chosen kind of vehicle and a list that draws on the shared index, narrowed to that
 * kind.
 */
import { makeAutoObservable } from 'mobx'
import { ListaFiltrada } from '#ui/lists/ListaFiltrada'
import { obtenerRefacciones } from '../IndiceRefacciones'
import type { VehiculoCatalogo } from '../registrosRefacciones'
import { ordenVehiculo, textosVehiculo } from '../textos'
import { type Segmento, segmentoDe } from './segmentos'

/** What the page of the shop's vehicles shows: one kind at a time; a search stays when another is chosen. */
export class CatalogoVehicular {
  segmento: Segmento = 'auto_camioneta'
  readonly lista = new ListaFiltrada<VehiculoCatalogo>({
    // Reads the segment at each call, so a change of kind needs no new list.
    fuente: () => {
      const { todos, cargada, falla } = obtenerRefacciones().vehiculos
      return { todos: todos.filter(vehiculo => segmentoDe(vehiculo) === this.segmento), cargada, falla }
    },
    texto: textosVehiculo,
    oculto: ({ oculto }) => oculto,
    ordenes: {
      nombre: { etiqueta: 'Marca y modelo', por: ordenVehiculo },
    },
  })

  constructor() {
    // The list stays the plain object it is; bound methods can be handed over as callbacks.
    makeAutoObservable(this, { lista: false }, { autoBind: true })
  }

  fijarSegmento(segmento: Segmento) {
    this.segmento = segmento
  }

  /**
   * The kind goes first: under another one, the source would leave this vehicle out.
   */
  mostrar(vehiculo: VehiculoCatalogo) {
    this.fijarSegmento(segmentoDe(vehiculo))
    this.lista.descubrir(vehiculo)
  }
}
