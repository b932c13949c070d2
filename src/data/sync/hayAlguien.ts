const MS_DE_CALMA = 10_000

let ultimo = Number.NEGATIVE_INFINITY
const oyentes = new Set<() => void>()

/** Somebody pressed a key, scanned or touched the screen. */
export const anotarPresencia = () => {
  const llega = !hayAlguien()
  ultimo = performance.now()
  if (llega) for (const oyente of oyentes) oyente()
}

/** Whether somebody works here now: then long work goes in small steps. */
export const hayAlguien = () => performance.now() - ultimo < MS_DE_CALMA

/** Tells when somebody takes up the device again. Gives back how to stop listening. */
export function alLlegarAlguien(oyente: () => void): () => void {
  oyentes.add(oyente)
  return () => void oyentes.delete(oyente)
}
