import { makeAutoObservable } from 'mobx'

/** What the user sees of a long task; the task itself keeps it up to date. */
export class Progreso {
  /** 0 to 1, where it is known. */
  fraccion: number | undefined
  /** The user asked to stop. The task looks at this and ends when it can. */
  cancelado = false

  constructor(
    public mensaje: string,
    readonly cancelable = false,
  ) {
    makeAutoObservable(this, { cancelable: false }, { autoBind: true })
  }

  avanzar(fraccion: number, mensaje = this.mensaje) {
    this.fraccion = fraccion
    this.mensaje = mensaje
  }

  decir(mensaje: string) {
    this.mensaje = mensaje
  }

  cancelar() {
    this.cancelado = true
  }
}
