import { type ComponentType, lazy, type ReactElement, Suspense } from 'react'

const cargas: (() => Promise<unknown>)[] = []

/**
 * A view whose code comes when it is first drawn, so that a controller that opens a dialog (and its test) doesn't
 * carry the whole toolkit.
 */
export function vistaPerezosa<P extends object>(
  cargar: () => Promise<ComponentType<P>>,
): (propiedades: P) => ReactElement {
  cargas.push(cargar)
  const Vista = lazy(async () => ({ default: await cargar() })) as unknown as ComponentType<P>
  return propiedades => (
    <Suspense fallback={null}>
      <Vista {...propiedades} />
    </Suspense>
  )
}

/** Fetches them all once the program has started: the first dialog then opens as fast as the tenth. */
export const precargarVistas = () => Promise.allSettled(cargas.map(cargar => cargar()))
