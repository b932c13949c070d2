import { crearTurno } from '#platform/crearTurno'
import { buscarOpcional } from '#registry'

const turno = crearTurno()
const MS_DE_SOBRA = 10_000

/**
 * Whoever reads rows to decide what to write does so in here. Nobody waits in here for what may need a turn itself, such as
 * a list that is being read: nothing could be saved any more.
 */
export function enTurno<T>(paso: () => Promise<T>): Promise<T> {
  const quien = new Error('Un guardado no termina')
  return turno(async () => {
    const anotar = (traza: unknown) =>
      buscarOpcional('ConsolaSistema')?.logError({ fuente: 'BaseLocal', mensaje: quien.message, traza })
    const reloj = setTimeout(anotar, MS_DE_SOBRA, quien)
    try {
      return await paso()
    } finally {
      clearTimeout(reloj)
    }
  })
}
