import { useState } from 'react'
import { diaLocal } from './diaLocal'

/** The day that a page is about: today, also after midnight, until somebody chooses another one. */
export function useDia(): [dia: string, elegir: (dia: string) => void] {
  const [otro, setOtro] = useState('')
  return [otro || diaLocal(), dia => setOtro(dia === diaLocal() ? '' : dia)]
}
