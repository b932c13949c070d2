import { baseLocalAbierta } from '#data/database/BaseLocal'
import { enMasa } from '#data/sync/enMasa'
import { ceder } from '#platform/ceder'
import { sinPrisa } from '#platform/prisa'
import type { Progreso } from '../dialogs/Progreso'

/** So long one portion takes. It holds up a sale for a third of that: the rest is making it, and taking in what came of it. */
const MS_PORCION = 120
const MAXIMO = 500
/** Each takes its time, however small it is: with a few rows each, a long list would take an hour. */
const MINIMO = 100

/**
 * Writes very many records a few at a time: whoever sells meanwhile finds his turn in between. It ends early where the
 * user stops it. The answer is how many are written.
 */
export const porPorciones = <T>(
  todos: readonly T[],
  progreso: Progreso,
  escribir: (porcion: readonly T[]) => Promise<unknown>,
): Promise<number> => enMasa(() => escribirTodos(todos, progreso, escribir))

async function escribirTodos<T>(
  todos: readonly T[],
  progreso: Progreso,
  escribir: (porcion: readonly T[]) => Promise<unknown>,
): Promise<number> {
  const base = baseLocalAbierta()
  let hechos = 0
  for (let caben = MINIMO; hechos < todos.length && !progreso.cancelado; ) {
    await sinPrisa()
    await ceder()
    if (baseLocalAbierta() !== base) throw new Error('Se abrió otro negocio: lo demás no se guardó.')
    const desde = performance.now()
    const porcion = todos.slice(hechos, hechos + caben)
    await escribir(porcion)
    hechos += porcion.length
    progreso.avanzar(hechos / todos.length)
    const ritmo = MS_PORCION / Math.max(performance.now() - desde, 1)
    caben = Math.round(Math.min(Math.max(caben * Math.min(ritmo, 2), MINIMO), MAXIMO))
  }
  return hechos
}
