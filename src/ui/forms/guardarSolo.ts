import { reaction } from 'mobx'
import type { Soltar } from '#platform/Sistema'
import type { Formulario } from './Formulario'

const MS_QUIETO = 2500
/** Told once that the disk is full, nobody wants to hear it again after each word. */
const MS_TRAS_FALLA = 60_000

/** Whether a form can be saved without a question or a fault: all of it, nothing, or all but these fields. */
export type SeGuarda<D> = boolean | readonly (keyof D & string)[]

/** Saves what can be saved of what was typed. False where that failed. */
export async function guardarLoListo<D extends object, R>(
  f: Formulario<D, R>,
  seGuarda: SeGuarda<D>,
): Promise<boolean> {
  const menos = typeof seGuarda === 'boolean' ? [] : seGuarda
  const hayListo = seGuarda !== false && Object.keys(f.cambios).some(campo => !menos.includes(campo as never))
  return !hayListo || (await f.guardar(menos)) !== undefined
}

/** Saves a form a moment after its last change, and at once when somebody leaves a field or the program. */
export function guardarSolo<D extends object, R>(f: Formulario<D, R>, puede: () => SeGuarda<D>): Soltar {
  let espera: ReturnType<typeof setTimeout> | undefined
  let desde = 0
  const esperar = () => {
    clearTimeout(espera)
    espera = setTimeout(guardar, Math.max(MS_QUIETO, desde - Date.now()))
  }
  const guardar = async () => {
    // What is typed while it is being saved changes the form once more when that ends.
    if (!f.tocado || f.guardando || Date.now() < desde) return
    clearTimeout(espera)
    if (await guardarLoListo(f, puede())) return
    desde = Date.now() + MS_TRAS_FALLA
    esperar()
  }
  const soltar = reaction(
    () => f.cambios,
    () => {
      if (f.tocado) return esperar()
      clearTimeout(espera)
      desde = 0
    },
  )
  document.addEventListener('focusout', guardar)
  document.addEventListener('visibilitychange', guardar)
  return () => {
    document.removeEventListener('focusout', guardar)
    document.removeEventListener('visibilitychange', guardar)
    soltar()
    void guardar().finally(() => clearTimeout(espera))
  }
}
