import { useEffect, useState } from 'react'

/** What has to be looked up in the books: nothing until it was, and looked up again when one of these changes. */
export function useLeido<T>(leer: () => Promise<T>, segun: readonly unknown[]): T | undefined {
  const [leido, setLeido] = useState<T>()
  useEffect(() => {
    let vale = true
    void leer()
      .then(respuesta => vale && setLeido(() => respuesta))
      // What was read before stands.
      .catch(() => {})
    return () => {
      vale = false
    }
    // biome-ignore lint/correctness/useExhaustiveDependencies: whoever asks says what it depends on.
  }, segun)
  return leido
}
