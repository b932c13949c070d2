import { baseLocalAbierta } from '#data/database/BaseLocal'
import { ceder } from '#platform/ceder'
import { sinPrisa } from '#platform/prisa'
import type { Progreso } from '../dialogs/Progreso'

/** So long may one portion hold up a sale. */
const MS_PORCION = 40
const MAXIMO = 500
/**
 * What the open pages do after each portion takes its time, too, however small that is: with a few rows each, a long list
 * would take an hour.
 */
const MINIMO = 50

/**
 * Writes very many records a few at a time: whoever sells meanwhile finds his turn in between. It ends early where the
 * user stops it. The answer is how many are written.
 */
export async function porPorciones<T>(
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
