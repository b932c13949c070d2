/*
 * Turns typing into lookups of the ClavesSat service and keeps the outcome as observable state for
 * the views that show it. Keystrokes pass through escribir, which waits for a pause before it
 * calls buscar; a view may also call buscar directly to skip the wait. texto is the state they
 * share: it tells which answer is still wanted.
 */
import { makeAutoObservable, observableRef, runInAction } from 'mobx'
import type { ClaveSat } from '#business/sat/CatalogosSat'
import { mensajeDeError } from '#data/cloud/errores'
import { buscar } from '#registry'
import { type CatalogoSat, NO_SE_BUSCARON } from './ClavesSat'

const MS_DE_PAUSA = 350

/** Looks up keys while somebody types; an answer that comes late counts for nothing. */
export class BusquedaClave {
  texto = ''
  claves: readonly ClaveSat[] = []
  /** Why none could be looked up. */
  falla = ''
  ocupada = false
  #espera: ReturnType<typeof setTimeout> | undefined

  constructor(private readonly catalogo: CatalogoSat) {
    makeAutoObservable<this, 'catalogo'>(this, { catalogo: false, claves: observableRef }, { autoBind: true })
  }

  escribir(texto: string) {
    this.texto = texto
    clearTimeout(this.#espera)
    this.#espera = setTimeout(() => void this.buscar(texto), MS_DE_PAUSA)
  }

  async buscar(texto: string) {
    this.texto = texto
    this.ocupada = true
    const respuesta = await buscar('ClavesSat')
      .buscar(this.catalogo, texto)
      .then(
        claves => ({ claves, falla: '' }),
        error => ({ claves: [], falla: mensajeDeError(error, NO_SE_BUSCARON) }),
      )
    runInAction(() => {
      // Typing "LIBRO" after "LIB" changes texto, so the answer for "LIB" is dropped, and ocupada
      // is left to the later search.
      if (texto === this.texto) Object.assign(this, respuesta, { ocupada: false })
    })
  }

  /** Nothing is looked for any more. */
  terminar() {
    clearTimeout(this.#espera)
    this.texto = ''
    this.claves = []
    this.ocupada = false
  }
}
