import { crearTurno } from '#platform/crearTurno'
import { buscarOpcional } from '#registry'

const MS_DE_SOBRA = 10_000

/** A turn that notes who holds it up. After `alMas` milliseconds the next one no longer waits for him. */
export function crearTurnoVigilado(falla: string, { alMas }: { alMas?: number } = {}) {
  const turno = crearTurno()
  return <T>(paso: () => Promise<T>): Promise<T> => {
    const quien = new Error(falla)
    const anotar = () =>
      buscarOpcional('ConsolaSistema')?.logError({ fuente: 'BaseLocal', mensaje: falla, traza: quien })
    return new Promise<T>((cumplir, fallar) => {
      const dar = () =>
        new Promise<void>(seguir => {
          const relojes = [setTimeout(anotar, MS_DE_SOBRA), alMas && setTimeout(seguir, alMas)]
          const terminar = () => {
            for (const reloj of relojes) clearTimeout(reloj)
            seguir()
          }
          const hecho = (async () => paso())()
          hecho.then(cumplir, fallar).finally(terminar)
        })
      void turno(dar)
    })
  }
}
