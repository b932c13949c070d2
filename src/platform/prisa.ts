const prisas = new Set<Promise<unknown>>()

/**
 * Somebody at the screen waits for this: no long table is read meanwhile. So it can't be something that needs one to be
 * read.
 */
export function atenderPrimero<T>(trabajo: Promise<T>): Promise<T> {
  prisas.add(trabajo)
  const acabar = () => prisas.delete(trabajo)
  trabajo.then(acabar, acabar)
  return trabajo
}

/** For that long, or until the answer is called. */
export function atenderUnRato(ms: number): () => void {
  let acabar = () => {}
  void atenderPrimero(
    new Promise<void>(seguir => {
      acabar = seguir
      setTimeout(seguir, ms)
    }),
  )
  return acabar
}

export async function sinPrisa(): Promise<void> {
  while (prisas.size > 0) await Promise.allSettled(prisas)
}
