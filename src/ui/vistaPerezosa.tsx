import { type ComponentType, type ReactElement, useEffect, useLayoutEffect, useState } from 'react'

const cargas: (() => Promise<unknown>)[] = []

let esperas = 0
let tecleado = ''

function detener(evento: KeyboardEvent) {
  const { key, ctrlKey, altKey, metaKey } = evento
  if (key.length === 1 && !ctrlKey && !altKey && !metaKey) tecleado += key
  evento.preventDefault()
  evento.stopImmediatePropagation()
}

function dejarPasar() {
  if (esperas > 0) return
  window.removeEventListener('keydown', detener, true)
  if (tecleado) document.execCommand('insertText', false, tecleado)
  tecleado = ''
}

/**
 * Until the dialog is there, no key may reach the button that opened it. Letters wait for the field that the dialog
 * puts the cursor in.
 */
function Espera() {
  useLayoutEffect(() => {
    esperas++
    window.addEventListener('keydown', detener, true)
    return () => {
      esperas--
      // The dialog takes the cursor in the same breath, and a number field marks its text right after that.
      queueMicrotask(() => queueMicrotask(dejarPasar))
    }
  }, [])
  return null
}

/**
 * A view whose code comes when it is first drawn, so that a controller that opens a dialog (and its test) doesn't
 * carry the whole toolkit. Once there it is drawn at once, which `lazy` would put off by a third of a second.
 * `deFondo`: nobody has asked for it, so keys go on to what is on screen while it comes.
 */
export function vistaPerezosa<P extends object>(
  cargar: () => Promise<ComponentType<P>>,
  { deFondo = false } = {},
): (propiedades: P) => ReactElement | null {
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
    if (Vista) return <Vista {...propiedades} />
    return deFondo ? null : <Espera />
  }
}

/** Fetches them all once the program has started: the first dialog then opens as fast as the tenth. */
export const precargarVistas = () => Promise.allSettled(cargas.map(cargar => cargar()))
