import { useMemo } from 'react'
import { Desplegable, type PropsDesplegable } from './Desplegable'

interface PropsDesplegableCatalogo extends Omit<PropsDesplegable<string>, 'opciones' | 'pista' | 'valor'> {
  /** A code; one that isn't in the catalogue counts as none. */
  valor: string
  /** From code to description, in order: a `Map` or a list of pairs. */
  opciones: Iterable<readonly [codigo: string, descripcion: string]>
  /** The first entry, which chooses nothing: the empty code. */
  pista: string
}

/** Chooses a code of a catalogue, read as "601 — General de Ley". */
export function DesplegableCatalogo({ valor, opciones, pista, ...props }: PropsDesplegableCatalogo) {
  const entradas = useMemo(
    () => [
      { valor: '', etiqueta: pista },
      ...Array.from(opciones, ([codigo, descripcion]) => ({
        valor: codigo,
        etiqueta: `${codigo} — ${descripcion}`,
      })),
    ],
    [opciones, pista],
  )
  const codigo = valor.trim()
  const elegido = codigo && entradas.some(entrada => entrada.valor === codigo) ? codigo : undefined
  return <Desplegable {...props} valor={elegido} opciones={entradas} pista={pista} />
}
