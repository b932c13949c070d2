import { reaction } from 'mobx'
import type { Soltar } from '#platform/Sistema'
import type { Formulario } from './Formulario'

const MS_QUIETO = 2500

/** Saves a form a moment after its last change, and at once when somebody leaves a field or the program. */
export function guardarSolo<D extends object, R>(f: Formulario<D, R>, puede: () => boolean): Soltar {
  let espera: ReturnType<typeof setTimeout> | undefined
  // Told once that the disk is full, nobody wants to hear it again after each word.
  let fallo = false
  const guardar = async () => {
    clearTimeout(espera)
    // What is typed while it is being saved changes the form once more when that ends.
    if (f.tocado && !f.guardando && !fallo && puede()) fallo = (await f.guardar()) === undefined
  }
  const soltar = reaction(
    () => f.cambios,
    () => {
      clearTimeout(espera)
      if (f.tocado) espera = setTimeout(guardar, MS_QUIETO)
      else fallo = false
    },
  )
  document.addEventListener('focusout', guardar)
  document.addEventListener('visibilitychange', guardar)
  return () => {
    document.removeEventListener('focusout', guardar)
    document.removeEventListener('visibilitychange', guardar)
    soltar()
    void guardar()
  }
}
