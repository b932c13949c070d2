import type { PropsDesplegable } from './Desplegable'

export interface PropsDesplegableCatalogo
  extends Omit<PropsDesplegable<string>, 'opciones' | 'pista' | 'valor'> {
  /** A code; one that isn't in the catalogue counts as none. */
  valor: string
  /** From code to description, in order: a `Map` or a list of pairs. */
  opciones: Iterable<readonly [codigo: string, descripcion: string]>
  /** The first entry, which chooses nothing: the empty code. */
  pista: string
}

export function DesplegableCatalogo(_props: PropsDesplegableCatalogo) {
  return null
}
