/** The lists that are being read. */
const enCurso = new Set<TurnoLectura>()
let peticiones = 0
const enEspera: (() => void)[] = []

/** The more urgent one may itself wait for a list that gives way to it: each goes on once nothing has been read for so long. */
const MS_QUE_CEDE = 250
let ultimaPorcion = 0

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

  /** Between two portions: gives way to a list for which somebody waits more urgently, as long as that one gets on. */
  async ceder(): Promise<void> {
    const ahora = performance.now()
    if (!this.esperaOtro) ultimaPorcion = ahora
    while (this.esperaOtro) {
      const falta = Math.max(ahora, ultimaPorcion) + MS_QUE_CEDE - performance.now()
      if (falta <= 0) return
      const reloj = setTimeout(despertar, falta)
      await new Promise<void>(seguir => enEspera.push(seguir))
      clearTimeout(reloj)
    }
  }
}
