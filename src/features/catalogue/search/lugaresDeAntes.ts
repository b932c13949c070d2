/** Of more than these everything is read anew. */
export const SUELTOS = 300

/**
 * Where each of a list stood before something in it changed; -1: nowhere. Those that stayed have kept their order. Nothing where
 * many have come or gone.
 */
export function lugaresDeAntes<T>(
  antes: readonly T[],
  ahora: readonly T[],
  idDe: (uno: T) => number,
): Int32Array | undefined {
  if (Math.abs(ahora.length - antes.length) > SUELTOS) return undefined
  const lugares = new Int32Array(ahora.length).fill(-1)
  let siguiente = 0
  let nuevos = 0
  for (let i = 0; i < ahora.length; i++) {
    const id = idDe(ahora[i]!)
    const tope = Math.min(antes.length, siguiente + SUELTOS)
    let lugar = siguiente
    while (lugar < tope && idDe(antes[lugar]!) !== id) lugar++
    if (lugar < tope) {
      lugares[i] = lugar
      siguiente = lugar + 1
    } else if (++nuevos > SUELTOS) return undefined
  }
  return lugares
}
