const CALIENTE = 42
const TIBIO = 39
/** From here on the device itself slows down. */
const SEVERO = 2

interface Temperatura {
  /** Degrees of the battery. */
  bateria?: number
  /** How much the device suffers, from 0 on. */
  estado?: number
}

/** Hot from 42 degrees on, and until it has cooled down to 39. */
export const estaCaliente = (antes: boolean, { bateria = 0, estado = 0 }: Temperatura): boolean =>
  estado >= SEVERO || (antes ? bateria > TIBIO : bateria >= CALIENTE)
