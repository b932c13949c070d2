/** The lists that are being read. */
const enCurso = new Set<TurnoLectura>()
let peticiones = 0
const enEspera: (() => void)[] = []

/** The more urgent one may itself wait for a list that gives way to it: each goes on after that. */
const MS_QUE_CEDE = 100

function despertar() {
  for (const seguir of enEspera.splice(0)) seguir()
}

/**
 * The place of a long list among those that are read at the same time, a portion each: whom somebody asked for last goes first,
 * since that is what the page in front needs. What is read ahead of time lets all others go before it.
 */
export class TurnoLectura {
  private pedido = 0
  private lecturas = 0

  /** Somebody waits for it now. */
  pedir() {
    if (this.pedido > 0 && this.pedido === peticiones) return
    this.pedido = ++peticiones
    if (this.lecturas) despertar()
  }

  empezar() {
    this.lecturas++
    enCurso.add(this)
  }

  terminar() {
    if (--this.lecturas) return
    enCurso.delete(this)
    despertar()
  }

  private get esperaOtro() {
    return [...enCurso].some(({ pedido }) => pedido > this.pedido)
  }

  /** Between two portions: gives way for a moment to a list for which somebody waits more urgently. */
  async ceder(): Promise<void> {
    if (!this.esperaOtro) return
    let basta = false
    const reloj = setTimeout(() => {
      basta = true
      despertar()
    }, MS_QUE_CEDE)
    while (!basta && this.esperaOtro) await new Promise<void>(seguir => enEspera.push(seguir))
    clearTimeout(reloj)
  }
}
