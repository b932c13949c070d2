import { useState } from 'react'

/** So soon nobody presses for the next one. */
const OTRA_VEZ_MS = 800

/**
 * Where the next one begins as soon as one is saved, an impatient hand presses once more: told then what is missing there, people think
 * that nothing was saved.
 */
class OtraVez {
  #hecho = 0

  anotar() {
    this.#hecho = Date.now()
  }

  /** Whether this press belongs to what was just done. */
  get esLaMisma(): boolean {
    return Date.now() - this.#hecho < OTRA_VEZ_MS
  }
}

export const useOtraVez = (): OtraVez => useState(() => new OtraVez())[0]
