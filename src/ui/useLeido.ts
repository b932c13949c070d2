import { useEffect, useState } from 'react'
import { mensajeDeError } from '#data/cloud/errores'
import { mostrarAviso } from '#ui/dialogs/avisos'

/** What has to be looked up in the books: nothing until it was, and looked up again when one of these changes. */
export function useLeido<T>(leer: () => Promise<T>, segun: readonly unknown[]): T | undefined {
  const [leido, setLeido] = useState<T>()
  useEffect(() => {
    let vale = true
    void leer()
      .then(respuesta => vale && setLeido(() => respuesta))
      // What was read before stands.
      .catch(
        error =>
          vale &&
          mostrarAviso('Consignación', `Falta la cuenta: ${mensajeDeError(error, 'ábrela otra vez')}`, {
            error,
          }),
      )
    return () => {
      vale = false
    }
    // biome-ignore lint/correctness/useExhaustiveDependencies: whoever asks says what it depends on.
  }, segun)
  return leido
}
