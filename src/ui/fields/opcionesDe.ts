import type { OpcionDesplegable } from './Desplegable'

/** The choices of a list, out of a table of codes and their words. */
export const opcionesDe = <V extends string>(palabras: Readonly<Record<V, string>>): OpcionDesplegable<V>[] =>
  Object.entries<string>(palabras).map(([valor, etiqueta]) => ({ valor: valor as V, etiqueta }))
