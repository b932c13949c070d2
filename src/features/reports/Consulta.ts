import { makeAutoObservable, observableRef, reaction, runInAction } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'

/** What a report asks of the books, and asks again whenever its days change. A failure leaves the last answer in place. */
export class Consulta<D, T> {
  valor: T | undefined
  cargando = true
  falla = ''
  private vuelta = 0
  private readonly soltar: () => void

  constructor(
    private readonly de: () => D,
    private readonly preguntar: (de: D) => Promise<T>,
  ) {
    makeAutoObservable<this, 'de' | 'preguntar' | 'vuelta' | 'soltar'>(
      this,
      { valor: observableRef, de: false, preguntar: false, vuelta: false, soltar: false },
      { autoBind: true },
    )
    this.soltar = reaction(de, () => void this.recargar(), { fireImmediately: true })
  }

  async recargar(): Promise<void> {
    const vuelta = ++this.vuelta
    this.cargando = true
    const responder = (respuesta: Partial<Pick<this, 'valor' | 'falla'>>) =>
      runInAction(() => {
        // Somebody has chosen other days meanwhile.
        if (vuelta === this.vuelta) Object.assign(this, { cargando: false, falla: '', ...respuesta })
      })
    try {
      responder({ valor: await this.preguntar(this.de()) })
    } catch (error) {
      responder({ falla: mensajeDeError(error, 'No se pudo calcular. Inténtalo otra vez.') })
    }
  }

  alCerrar() {
    this.soltar()
  }
}

/** Its rows, as a `ListaFiltrada` takes them. */
export const filasDe = <T>({
  valor,
  cargando,
  falla,
}: Pick<Consulta<never, readonly T[]>, 'valor' | 'cargando' | 'falla'>) => ({
  todos: valor ?? [],
  cargada: valor !== undefined || !cargando,
  falla: falla || undefined,
})
