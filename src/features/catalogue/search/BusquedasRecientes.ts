/*
 * Keeps the latest product searches in the platform's preferences and offers them as an observable
 * list. The list is loaded on construction and again whenever the business key changes; agregar
 * puts a search in front and stores the result. Call alCerrar to end that reaction.
 */
import { makeAutoObservable, observableRef, reaction } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import { buscarOpcional, obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    BusquedasRecientes: BusquedasRecientes
  }
}

const MAXIMO = 5

const CLAVE = 'busquedas_recientes_articulos'

/** The last product searches of the business, the newest first. */
export class BusquedasRecientes {
  textos: readonly string[] = []
  #soltar: () => void

  constructor() {
    // Only the replacement of textos is observed, so it has to be assigned anew, never changed in
    // place.
    makeAutoObservable(this, { textos: observableRef }, { autoBind: true })
    this.#soltar = reaction(
      () => buscarOpcional('BaseLocal')?.claveEmpresa,
      () => this.cargar(),
      { fireImmediately: true },
    )
  }

  agregar(busqueda: string) {
    const texto = busqueda.trim()
    // A scan is no search that anybody repeats, nor is the number of a customer's vehicle.
    if (texto.length < 2 || /^(\d{6,}|(?=.*\d)[A-Z\d]{17})$/i.test(texto)) return
    // A repeated search moves to the front in its latest spelling: "Foco" after "foco" leaves just
    // "Foco".
    const otras = this.textos.filter(otra => otra.toLowerCase() !== texto.toLowerCase())
    this.textos = [texto, ...otras].slice(0, MAXIMO)
    void plataforma().preferencias.guardar(CLAVE, [...this.textos])
  }

  alCerrar() {
    this.#soltar()
  }

  private cargar() {
    // Anything stored that is not an array counts as no searches.
    const guardadas = plataforma().preferencias.leer(CLAVE)
    this.textos = Array.isArray(guardadas) ? guardadas.slice(0, MAXIMO) : []
  }
}

export const obtenerBusquedasRecientes = (): BusquedasRecientes =>
  obtener('BusquedasRecientes', () => new BusquedasRecientes())
