import type { Nube, Sesion } from './Nube'
import { Rechazo } from './Rechazo'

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

/** The files that came under this name of a form; without one the request is none. */
export function exigirArchivos({ cuerpo }: Pick<Pedido, 'cuerpo'>, campo: string): File[] {
  const archivos = [cuerpo[campo]].flat().filter(uno => uno instanceof File)
  if (!archivos.length) throw new Rechazo(422, 'datos_invalidos', { campo })
  return archivos
}

/** Routes for everybody, and those for whoever is signed in. */
export type Abiertas = Record<string, (pedido: Pedido) => unknown>
export type ConSesion = Record<string, (pedido: Pedido, sesion: Sesion) => unknown>
