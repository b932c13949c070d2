import { reaction } from 'mobx'
import type { Soltar } from '#platform/Sistema'
import type { Formulario } from './Formulario'

const MS_QUIETO = 2500

/** Saves a form a moment after its last change, and at once when somebody leaves a field or the program. */
export function guardarSolo<D extends object, R>(f: Formulario<D, R>, puede: () => boolean): Soltar {
  let espera: ReturnType<typeof setTimeout> | undefined
  const guardar = () => {
    clearTimeout(espera)
    // What is typed while it is being saved changes the form once more when that ends.
    if (f.tocado && !f.guardando && puede()) void f.guardar()
  }
  const soltar = reaction(
    () => f.cambios,
    () => {
      clearTimeout(espera)
      espera = setTimeout(guardar, MS_QUIETO)
    },
  )
  document.addEventListener('focusout', guardar)
  document.addEventListener('visibilitychange', guardar)
  return () => {
    document.removeEventListener('focusout', guardar)
    document.removeEventListener('visibilitychange', guardar)
    soltar()
    guardar()
  }
}
