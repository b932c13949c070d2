import { crearTurno } from '../crearTurno'
import { fallaDisco } from './fallaDisco'

/** Work on files, one thing after the other; what goes wrong is told in words for the user. */
export function crearTurnoDisco() {
  const turno = crearTurno()
  return <T>(tarea: () => Promise<T>): Promise<T> =>
    turno(tarea).catch(error => Promise.reject(fallaDisco(error)))
}
