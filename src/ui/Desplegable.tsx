import type { ReactNode } from 'react'

export interface OpcionDesplegable<V> {
  valor: V
  etiqueta: string
  detalle?: string
  icono?: string
  deshabilitada?: boolean
}

export interface PropsDesplegable<V extends string | number | boolean> {
  /** One that no option has shows the hint. */
  valor: V | undefined
  opciones: readonly OpcionDesplegable<V>[]
  alCambiar: (valor: V) => void
  etiqueta?: string
  /** Shown while nothing is chosen. */
  pista?: string
  ayuda?: ReactNode
  error?: string
  deshabilitado?: boolean
  requerido?: boolean
  compacto?: boolean
  icono?: string
}

/** Chooses one of a list, short or of thousands; typing finds. */
export function Desplegable<V extends string | number | boolean>(_props: PropsDesplegable<V>): ReactNode {
  return null
}
