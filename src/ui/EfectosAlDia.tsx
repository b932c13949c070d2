import { useLayoutEffect, useReducer } from 'react'
import { flushSync } from 'react-dom'

const EVENTOS = ['keydown', 'beforeinput', 'pointerdown']

/**
 * What has just been drawn follows its data, and has its keys, only once its effects have run. On a busy machine the
 * user is quicker, and a letter typed into a field that has just appeared would vanish. So they run before he is heard.
 */
export function EfectosAlDia() {
  const [, latir] = useReducer((latido: number) => latido + 1, 0)
  useLayoutEffect(() => {
    const ponerAlDia = () => flushSync(latir)
    for (const evento of EVENTOS) window.addEventListener(evento, ponerAlDia, true)
    return () => {
      for (const evento of EVENTOS) window.removeEventListener(evento, ponerAlDia, true)
    }
  }, [])
  return null
}
