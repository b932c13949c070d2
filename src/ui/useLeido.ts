import { useEffect, useState } from 'react'
import { mensajeDeError } from '#data/cloud/errores'
import { mostrarAviso } from './dialogs/avisos'

interface OpcionesLeido {
  /** Whose it is: what was read of another one is gone at once. */
  de: string
  /** It is read again when one of these changes; meanwhile, and where that fails, the last answer stands. */
  segun?: readonly unknown[]
  /** What the user is told that he lacks where it can't be read: ["Consignación", "Falta la cuenta"]. */
  falta: readonly [titulo: string, que: string]
}

/** What a panel has to look up in the books: nothing until it was. */
export function useLeido<T>(
  leer: () => Promise<T>,
  { de, segun = [], falta: [titulo, que] }: OpcionesLeido,
): T | undefined {
  const [leido, setLeido] = useState<{ de: string; valor: T }>()
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever asks says what it depends on
  useEffect(() => {
    let vale = true
    leer().then(
      valor => vale && setLeido({ de, valor }),
      error =>
        vale && mostrarAviso(titulo, `${que}: ${mensajeDeError(error, 'inténtalo otra vez')}`, { error }),
    )
    return () => {
      vale = false
    }
  }, [de, ...segun])
  return leido?.de === de ? leido.valor : undefined
}
