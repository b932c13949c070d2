import type { Linea } from './Linea'

/** Devices that speak no HTTP, such as printers and scales. */
export interface Tcp {
  /** Fails in words for the user when nothing answers within the limit. */
  conectar(host: string, puerto: number, limiteMs: number): Promise<Linea>
}
