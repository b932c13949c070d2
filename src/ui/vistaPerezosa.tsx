import { type ComponentType, type ReactElement, useEffect, useLayoutEffect, useState } from 'react'
import { retenerTeclas } from '#nav/keyboard/retenerTeclas'

const cargas: (() => Promise<unknown>)[] = []

/** What is typed meanwhile is for the view that comes, not for the button that opened it. */
function Espera() {
  useLayoutEffect(retenerTeclas, [])
  return null
}

/**
 * A view whose code comes when it is first drawn, so that a controller that opens a dialog (and its test) doesn't
 * carry the whole toolkit. Once there it is drawn at once, which `lazy` would put off by a third of a second.
 * `deFondo`: nobody has asked for it, so keys go on to what is on screen while it comes. `traer` brings it before that.
 */
export function vistaPerezosa<P extends object>(
  cargar: () => Promise<ComponentType<P>>,
  { deFondo = false } = {},
): ((propiedades: P) => ReactElement | null) & { traer: () => Promise<void> } {
  let Vista: ComponentType<P> | undefined
  const traer = async () => {
    Vista = await cargar()
  }
  cargas.push(traer)
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each view, when its module loads
  function Perezosa(propiedades: P) {
    const [, redibujar] = useState(0)
    useEffect(() => {
      if (Vista) return
      const fallar = (error: unknown) =>
        redibujar(() => {
          throw error
        })
      traer().then(() => redibujar(1), fallar)
    }, [])
    if (Vista) return <Vista {...propiedades} />
    return deFondo ? null : <Espera />
  }
  return Object.assign(Perezosa, { traer })
}

/**
 * Fetches them all once the program has started: the first dialog then opens as fast as the tenth. One after the other,
 * so that whoever works meanwhile isn't held up.
 */
export async function precargarVistas(): Promise<void> {
  for (const cargar of [...cargas]) await cargar().catch(() => {})
}
