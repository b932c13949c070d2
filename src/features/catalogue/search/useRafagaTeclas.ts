import { useEffect } from 'react'
import type { RafagaTeclas } from './RafagaTeclas'

/** Lets it hear every key: the first of a code may be the one that brings the cursor to the field. */
export function useRafagaTeclas(rafaga: Pick<RafagaTeclas, 'tecla'>): void {
  useEffect(() => {
    const alTeclear = (tecla: KeyboardEvent) => rafaga.tecla(tecla)
    document.addEventListener('keydown', alTeclear, true)
    return () => document.removeEventListener('keydown', alTeclear, true)
  }, [rafaga])
}
