import { crearTurno } from '#platform/crearTurno'
import { buscarOpcional } from '#registry'

const MS_DE_SOBRA = 10_000

/** A turn that notes who holds it up. */
export function crearTurnoVigilado(falla: string) {
  const turno = crearTurno()
  return <T>(paso: () => Promise<T>): Promise<T> => {
    const quien = new Error(falla)
    return turno(async () => {
      const anotar = (traza: unknown) =>
        buscarOpcional('ConsolaSistema')?.logError({ fuente: 'BaseLocal', mensaje: falla, traza })
      const reloj = setTimeout(anotar, MS_DE_SOBRA, quien)
      try {
        return await paso()
      } finally {
        clearTimeout(reloj)
      }
    })
  }
}
