import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import { plataforma } from '#platform/Plataforma'
import type { PuertoHallado } from '#platform/PuertoSerie'

/** The devices that the system knows by Bluetooth or cable, once somebody has looked for them. */
export class PuertosHallados {
  todos: readonly PuertoHallado[] | undefined = undefined
  /** Some systems name none: then its name is typed. */
  escrito = ''

  constructor() {
    makeAutoObservable(this, { todos: observableRef }, { autoBind: true })
  }

  async buscar() {
    const todos = await plataforma().serie.listar()
    runInAction(() => {
      this.todos = todos
    })
  }

  escribir(texto: string) {
    this.escrito = texto
  }
}
