import { compareStructural, makeAutoObservable, observableRef, reaction, runInAction, when } from 'mobx'
import { mensajeDeError } from '#data/cloud/errores'
import { navegador } from '#nav/routes/navegador'

const FUERA = Symbol('out of sight')
/** Sooner nobody has read the last answer as this one. */
const ESPERA_MS = 150

/**
 * What a page asks of the books, and asks again whenever its days change or somebody comes back to it. A failure leaves
 * the last answer in place.
 */
export class Consulta<D, T> {
  valor: T | undefined
  cargando = true
  /** So long that the last answer would be taken for this one. */
  tarda = false
  falla = ''
  #vuelta = 0
  /** What `valor` answers. */
  #preguntado: D | undefined
  readonly alCerrar: () => void

  constructor(
    private readonly preguntar: (de: D) => Promise<T>,
    private readonly de: () => D = () => undefined as D,
  ) {
    makeAutoObservable<this, 'de' | 'preguntar'>(
      this,
      { valor: observableRef, de: false, preguntar: false, alCerrar: false },
      { autoBind: true },
    )
    const { pagina } = navegador
    // While another page lies over it nobody reads it, and each sale would count all goods anew.
    this.alCerrar = reaction(
      () => (navegador.pagina === pagina ? de() : FUERA),
      visto => void (visto !== FUERA && this.recargar()),
      { fireImmediately: true },
    )
  }

  /** The answer to what is asked now. One about other days stays only for the moment in which the new one comes. */
  get vigente(): T | undefined {
    const { valor, tarda, falla } = this
    return !(tarda || falla) || compareStructural(this.#preguntado, this.de()) ? valor : undefined
  }

  /** The answer to what is asked now, once it has come; nothing where it failed. */
  async respuesta(): Promise<T | undefined> {
    await when(() => !this.cargando)
    return this.falla ? undefined : this.vigente
  }

  async recargar(): Promise<void> {
    const vuelta = ++this.#vuelta
    const pregunta = this.de()
    this.cargando = true
    const reloj = setTimeout(() => this.tardar(), ESPERA_MS)
    const responder = (respuesta: Partial<Pick<this, 'valor' | 'falla'>>) =>
      runInAction(() => {
        // Somebody has chosen other days meanwhile.
        if (vuelta === this.#vuelta)
          Object.assign(this, { cargando: false, tarda: false, falla: '', ...respuesta })
      })
    try {
      const valor = await this.preguntar(pregunta)
      if (vuelta === this.#vuelta) this.#preguntado = pregunta
      responder({ valor })
    } catch (error) {
      responder({ falla: mensajeDeError(error, 'No se pudo calcular. Inténtalo otra vez.') })
    } finally {
      clearTimeout(reloj)
    }
  }

  private tardar() {
    this.tarda = this.cargando
  }
}

type Estado = Pick<Consulta<never, unknown>, 'vigente' | 'cargando' | 'falla'>

/** Whether it has been answered, as a `ListaFiltrada` takes it. */
export const estadoDe = ({ vigente, cargando, falla }: Estado) => ({
  cargada: vigente !== undefined || !cargando,
  falla: falla || undefined,
})

/** Its rows, with that. */
export const filasDe = <T>(consulta: Estado & { vigente: readonly T[] | undefined }) => ({
  todos: consulta.vigente ?? [],
  ...estadoDe(consulta),
})
