/** The result of a load, shared by all who ask; after a failure the next one tries again. */
export function unaVez<T>(cargar: () => Promise<T>): () => Promise<T> {
  let carga: Promise<T> | undefined
  return () => {
    carga ??= cargar().catch(error => {
      carga = undefined
      throw error
    })
    return carga
  }
}
