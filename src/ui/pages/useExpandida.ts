import { useState } from 'react'

/**
 * Whether a section is open, and how to change that. A fault in it opens it, and it stays open while that is put right: the first
 * letter typed there takes the fault away.
 */
export function useExpandida(
  alEmpezar: boolean,
  conFalla: boolean,
): [expandida: boolean, alternar: () => void] {
  const [expandida, setExpandida] = useState(alEmpezar)
  if (conFalla && !expandida) setExpandida(true)
  return [expandida, () => setExpandida(!expandida)]
}
