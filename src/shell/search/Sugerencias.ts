import { makeAutoObservable } from 'mobx'
import type { ComandoPaleta } from './comandosPaleta'

/** What was typed into a search field, what that finds, and which of it Enter would take. */
export class Sugerencias {
  texto = ''
  seleccion = 0

  constructor(private readonly buscar: (texto: string) => ComandoPaleta[]) {
    makeAutoObservable<this, 'buscar'>(this, { buscar: false }, { autoBind: true })
  }

  get resultados(): readonly ComandoPaleta[] {
    return this.buscar(this.texto)
  }

  get elegido(): ComandoPaleta | undefined {
    return this.resultados[this.seleccion]
  }

  escribir(texto: string) {
    this.texto = texto
    this.seleccion = 0
  }

  /** Round the ends. */
  mover(paso: number) {
    const cuantos = this.resultados.length
    if (cuantos > 0) this.seleccion = (this.seleccion + paso + cuantos) % cuantos
  }
}
