let prisas: Promise<unknown> = Promise.resolve()

/**
 * Somebody at the screen waits for this: no long table is read meanwhile. So it can't be something that needs one to be
 * read.
 */
export function atenderPrimero<T>(trabajo: Promise<T>): Promise<T> {
  prisas = Promise.allSettled([prisas, trabajo])
  return trabajo
}

export async function sinPrisa(): Promise<void> {
  for (let vistas: typeof prisas | undefined; vistas !== prisas; ) {
    vistas = prisas
    await vistas
  }
}
