import { makeAutoObservable, observableRef, reaction } from 'mobx'
import { idEmpresaActiva } from '#data/settings/EmpresaActiva'
import { plataforma } from '#platform/Plataforma'
import { obtener } from '#registry'

declare module '#registry' {
  interface Servicios {
    BusquedasRecientes: BusquedasRecientes
  }
}

const MAXIMO = 5

const claveBusquedasRecientes = (idEmpresa = 0) =>
  `busquedas_recientes_articulos${idEmpresa >= 1 ? `_${idEmpresa}` : ''}`

/** The last product searches of the company in force, the newest first. */
export class BusquedasRecientes {
  textos: readonly string[] = []
  private soltar: () => void

  constructor() {
    makeAutoObservable<this, 'soltar'>(this, { textos: observableRef, soltar: false }, { autoBind: true })
    this.soltar = reaction(idEmpresaActiva, () => this.cargar(), { fireImmediately: true })
  }

  agregar(busqueda: string) {
    const texto = busqueda.trim()
    // A scan is no search that anybody repeats.
    if (texto.length < 2 || /^\d{6,}$/.test(texto)) return
    const otras = this.textos.filter(otra => otra.toLowerCase() !== texto.toLowerCase())
    this.textos = [texto, ...otras].slice(0, MAXIMO)
    void plataforma().preferencias.guardar(claveBusquedasRecientes(idEmpresaActiva()), [...this.textos])
  }

  alCerrar() {
    this.soltar()
  }

  private cargar() {
    const guardadas = plataforma().preferencias.leer(claveBusquedasRecientes(idEmpresaActiva()))
    this.textos = Array.isArray(guardadas) ? guardadas.slice(0, MAXIMO) : []
  }
}

export const obtenerBusquedasRecientes = (): BusquedasRecientes =>
  obtener('BusquedasRecientes', () => new BusquedasRecientes())
