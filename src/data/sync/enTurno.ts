let turno: Promise<unknown> = Promise.resolve()

/** Whoever reads rows to decide what to write does so one after the other. */
export function enTurno<T>(paso: () => Promise<T>): Promise<T> {
  const hecho = turno.then(paso)
  turno = hecho.catch(() => {})
  return hecho
}
