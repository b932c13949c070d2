import { crearTurnoVigilado } from './turnoVigilado'

/**
 * Whoever reads rows to decide what to write does so in here. Nobody waits in here for what may need a turn itself, such as
 * a list that is being read: nothing could be saved any more.
 */
export const enTurno = crearTurnoVigilado('Un guardado no termina')
