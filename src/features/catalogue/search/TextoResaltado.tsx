import type { ReactNode } from 'react'
import { rangosCoincidencia } from './resaltar'

/** A text with what was searched for in bold. The style of `mark` comes from around it. */
export function TextoResaltado({ texto, busqueda }: { texto: string; busqueda: string }) {
  const partes: ReactNode[] = []
  let cursor = 0
  for (const [inicio, fin] of rangosCoincidencia(texto, busqueda)) {
    partes.push(texto.slice(cursor, inicio), <mark key={inicio}>{texto.slice(inicio, fin)}</mark>)
    cursor = fin
  }
  return (
    <>
      {partes}
      {texto.slice(cursor)}
    </>
  )
}
