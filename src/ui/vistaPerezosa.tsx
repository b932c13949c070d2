import { type ComponentType, type ReactElement, useEffect, useState } from 'react'

const cargas: (() => Promise<unknown>)[] = []

function detener(evento: KeyboardEvent) {
  evento.preventDefault()
  evento.stopImmediatePropagation()
}

/** Until the dialog is there, no key may reach the button that opened it. */
function Espera() {
  useEffect(() => {
    window.addEventListener('keydown', detener, true)
    return () => window.removeEventListener('keydown', detener, true)
  }, [])
  return null
}

/**
 * A view whose code comes when it is first drawn, so that a controller that opens a dialog (and its test) doesn't
 * carry the whole toolkit. Once there it is drawn at once, which `lazy` would put off by a third of a second.
 */
export function vistaPerezosa<P extends object>(
  cargar: () => Promise<ComponentType<P>>,
): (propiedades: P) => ReactElement {
  let Vista: ComponentType<P> | undefined
  const traer = async () => {
    Vista = await cargar()
  }
  cargas.push(traer)
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each view, when its module loads
  return function Perezosa(propiedades: P) {
    const [, redibujar] = useState(0)
    useEffect(() => {
      if (Vista) return
      const fallar = (error: unknown) =>
        redibujar(() => {
          throw error
        })
      traer().then(() => redibujar(1), fallar)
    }, [])
    return Vista ? <Vista {...propiedades} /> : <Espera />
  }
}

/** Fetches them all once the program has started: the first dialog then opens as fast as the tenth. */
export const precargarVistas = () => Promise.allSettled(cargas.map(cargar => cargar()))
