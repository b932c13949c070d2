import type { Oyente, Soltar } from './Sistema'

/** Where the device was, and when. */
export interface Posicion {
  latitud: number
  longitud: number
  /** Metres that it may be off. */
  precision: number
  /** Metres a second; missing where the device can't tell. */
  velocidad?: number
  /** By the device's own clock. */
  ms: number
}

/** "negada": the user or the browser doesn't let the program know. */
export type FallaUbicacion = 'apagada' | 'negada' | 'sinSenal'

export class ErrorUbicacion extends Error {
  override name = 'ErrorUbicacion'
  constructor(readonly falla: FallaUbicacion) {
    super(`Location: ${falla}`)
  }
}

/** Where this device is. Its user may be asked for leave first. All that fails does so with an `ErrorUbicacion`. */
export interface Ubicacion {
  /** Measured now, within so many milliseconds. */
  actual(limite: number): Promise<Posicion>
  /** The last one known, if it isn't older than that many milliseconds; nobody waits for it. */
  ultima(edad: number): Promise<Posicion | undefined>
  /** Each new one until it is let go. A failure ends nothing: the next position may still come. */
  seguir(alLlegar: Oyente<Posicion>, alFallar: Oyente<ErrorUbicacion>): Soltar
  /** Only where a device tells how hot it is: degrees of its battery, and how much it suffers, from 0 on. */
  temperatura?(): Promise<{ bateria?: number; estado?: number } | undefined>
}
