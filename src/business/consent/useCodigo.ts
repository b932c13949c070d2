import { useState } from 'react'

/** The code or PIN by which somebody agrees; `campo` is for its field. A wrong one is typed anew. */
export function useCodigo() {
  const [codigo, setCodigo] = useState('')
  const [falla, setFalla] = useState('')
  const escribir = (escrito: string, porque = '') => {
    setCodigo(escrito)
    setFalla(porque)
  }
  return {
    codigo,
    rechazar: (porque: string) => escribir('', porque),
    campo: { valor: codigo, alCambiar: (escrito: string) => escribir(escrito), error: falla || undefined },
  }
}
