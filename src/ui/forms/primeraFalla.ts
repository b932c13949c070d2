import type { Falla } from './Formulario'

export type Revision<D> = readonly [mal: boolean, campo: keyof D & string, mensaje: string]

/** For `revisar`: of several faults the first one counts. With a title it is also told in a dialog. */
export function primeraFalla<D>(revisiones: readonly Revision<D>[], titulo?: string): Falla<D> | undefined {
  const falla = revisiones.find(([mal]) => mal)
  return falla && { campo: falla[1], mensaje: falla[2], titulo }
}
