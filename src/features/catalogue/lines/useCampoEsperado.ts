import { useLayoutEffect, useRef } from 'react'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

/** The first field of a line: once that has been scanned or chosen, the cursor is here, and what is typed replaces it. */
export function useCampoEsperado<R extends Renglon>(de: Renglones<R>, clave: string) {
  const campo = useRef<HTMLInputElement>(null)
  const esperada = de.enfocado === clave
  useLayoutEffect(() => {
    if (!esperada) return
    campo.current?.focus()
    campo.current?.select()
    de.alEnfocar()
  }, [esperada, de])
  return { campo, esperada }
}
