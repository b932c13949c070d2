/** Takes steps one after the other, in the order asked for. One that fails doesn't hold up the next. */
export function crearTurno() {
  let ultimo: Promise<unknown> = Promise.resolve()
  return <T>(paso: () => Promise<T>): Promise<T> => {
    const hecho = ultimo.then(paso)
    ultimo = hecho.catch(() => {})
    return hecho
  }
}
