/*
 * Plays a device's location for tests: the test moves it or makes it fail, and the code under test
 * asks once or follows. Moving clears the failure. Failing keeps the position, so `actual` rejects
 * while `ultima` can still answer.
 */
import type { Oyente } from '../Sistema'
import { ErrorUbicacion, type FallaUbicacion, type Posicion, type Ubicacion } from '../Ubicacion'

/** A device that is where the test moves it. */
export class UbicacionDePrueba implements Ubicacion {
  posicion: Posicion | undefined
  /** Why nothing comes, for as long as it stands here. */
  falla: FallaUbicacion | undefined
  calor: { bateria?: number; estado?: number } | undefined
  private siguen = new Set<{ alLlegar: Oyente<Posicion>; alFallar: Oyente<ErrorUbicacion> }>()

  get seguida() {
    return this.siguen.size > 0
  }

  async actual() {
    if (this.falla || !this.posicion) throw new ErrorUbicacion(this.falla ?? 'sinSenal')
    return this.posicion
  }

  async ultima(edad: number) {
    return this.posicion && Date.now() - this.posicion.ms <= edad ? this.posicion : undefined
  }

  seguir(alLlegar: Oyente<Posicion>, alFallar: Oyente<ErrorUbicacion>) {
    // A new object each time, so the same listeners can follow twice and each release drops its
    // own.
    const uno = { alLlegar, alFallar }
    this.siguen.add(uno)
    return () => void this.siguen.delete(uno)
  }

  async temperatura() {
    return this.calor
  }

  mover(posicion: Posicion) {
    this.posicion = posicion
    this.falla = undefined
    // Goes over a copy: a listener may stop or start following meanwhile.
    for (const { alLlegar } of [...this.siguen]) alLlegar(posicion)
  }

  fallar(falla: FallaUbicacion) {
    this.falla = falla
    for (const { alFallar } of [...this.siguen]) alFallar(new ErrorUbicacion(falla))
  }
}
