import { crearTurno } from '#platform/crearTurno'

/** Whoever reads rows to decide what to write does so in here. */
export const enTurno = crearTurno()
