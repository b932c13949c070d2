import { useRef, useState } from 'react'
import { intentar } from '#ui/dialogos/intentar'

/** Shorter work shows no spinner: a flicker tells nobody anything. */
const ESPERA_MS = 150

/**
 * Runs what a control does. Until its promise ends the control takes no second press, and after a moment it is
 * shown busy. A failure that nobody caught is told to the user.
 */
export function useOcupado<A extends unknown[]>(accion: ((...datos: A) => unknown) | undefined) {
  const [ocupado, setOcupado] = useState(false)
  const enCurso = useRef(false)

  const ejecutar = async (...datos: A) => {
    if (enCurso.current || !accion) return
    enCurso.current = true
    const reloj = setTimeout(() => setOcupado(true), ESPERA_MS)
    await intentar(accion, ...datos)
    clearTimeout(reloj)
    enCurso.current = false
    setOcupado(false)
  }
  return [ocupado, ejecutar] as const
}
