import type { Punto } from '#ui/maps/lugar'

/** Where somebody was. */
export interface PuntoGps extends Punto {
  /** Since 1970, by the clock that all devices share. */
  readonly ms: number
  readonly kmh: number
}
