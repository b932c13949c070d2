import type { Punto } from './lugar'

/** A sign on a map, with words below it. */
export interface MarcaMapa {
  clave: string
  punto: Punto
  icono: string
  color: string
  tamano?: number
  /** Degrees, clockwise. */
  giro?: number
  titulo?: string
  detalle?: string
  /** Above the others, with its words in bold. */
  resaltada?: boolean
  alTocar?: () => void
}

export interface LineaMapa {
  clave: string
  puntos: readonly Punto[]
  color: string
  ancho: number
  opacidad?: number
  /** Only a guess joins its points. */
  punteada?: boolean
}
