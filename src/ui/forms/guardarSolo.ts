import { reaction } from 'mobx'
import type { Soltar } from '#platform/Sistema'
import type { Formulario } from './Formulario'

const MS_QUIETO = 2500
/** The disk is full, or another program holds it: until that is over. */
const MS_OTRA_VEZ = 10_000

/** Whether a form can be saved without a question or a fault: all of it, nothing, or all but these fields. */
export type SeGuarda<D> = boolean | readonly (keyof D & string)[]

/** Saves what can be saved of what was typed. False where that failed. */
export async function guardarLoListo<D extends object, R>(
  f: Formulario<D, R>,
  seGuarda: SeGuarda<D>,
  callado = false,
): Promise<boolean> {
  const menos = typeof seGuarda === 'boolean' ? [] : seGuarda
  const hayListo = seGuarda !== false && Object.keys(f.cambios).some(campo => !menos.includes(campo as never))
  return !hayListo || (await f.guardar(menos, callado)) !== undefined
}

/**
 * Saves a form a moment after its last change, and at once when somebody leaves a field or the program. Where that fails it tries
 * again until it comes about; only the first failure is told in a dialog.
 */
export function guardarSolo<D extends object, R>(f: Formulario<D, R>, puede: () => SeGuarda<D>): Soltar {
  let espera: ReturnType<typeof setTimeout> | undefined
  const esperar = (ms: number) => {
    clearTimeout(espera)
    espera = setTimeout(guardar, ms)
  }
  const guardar = async () => {
    // What is typed while it is being saved changes the form once more when that ends.
    if (!f.tocado || f.guardando) return
    clearTimeout(espera)
    if (!(await guardarLoListo(f, puede(), f.sinGuardar !== undefined)) && f.sinGuardar) esperar(MS_OTRA_VEZ)
  }
  const soltar = reaction(
    () => f.cambios,
    () => (f.tocado ? esperar(MS_QUIETO) : clearTimeout(espera)),
    // What was typed before the program ended is back, and not saved either.
    { fireImmediately: true },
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
