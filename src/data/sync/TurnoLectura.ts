/** The lists that are being read. */
const enCurso = new Set<TurnoLectura>()
let peticiones = 0
const enEspera: (() => void)[] = []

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

  /** Between two portions: ends when nobody waits more urgently for another list. */
  async ceder(): Promise<void> {
    while ([...enCurso].some(({ pedido }) => pedido > this.pedido))
      await new Promise<void>(seguir => enEspera.push(seguir))
  }
}
