import { buscarOpcional } from '#registry'

/** Does it, and tells the maker how long it took, where the user lets it. */
export async function medir<T>(
  nombre: string,
  hacer: () => Promise<T>,
  props: Readonly<Record<string, string | number>> = {},
): Promise<T> {
  const inicio = performance.now()
  let ok = false
  try {
    const hecho = await hacer()
    ok = true
    return hecho
  } finally {
    buscarOpcional('ColaTelemetria')?.registrarRendimiento(nombre, performance.now() - inicio, {
      ...props,
      ok,
    })
  }
}
