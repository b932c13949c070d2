import type { Nube, Sesion } from './Nube'

export interface Pedido {
  nube: Nube
  consulta: URLSearchParams
  /** An empty object where no JSON object was sent. */
  cuerpo: Record<string, unknown>
  /** The parts of the address that stand as ":x" in the route. */
  partes: Record<string, string>
  ip: string
  token: string
  /** The same change sent twice has the same. */
  idempotencia: string
  /** Whether a session keeps its presence channel open. */
  enLinea: (familia: string) => boolean
}

/** Routes for everybody, and those for whoever is signed in. */
export type Abiertas = Record<string, (pedido: Pedido) => unknown>
export type ConSesion = Record<string, (pedido: Pedido, sesion: Sesion) => unknown>
