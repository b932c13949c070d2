import { type RefObject, useEffect, useRef, useState } from 'react'

/** As far above the end one still looks at it. */
const CERCA = 80

/** A list that grows at its end stays there, until somebody scrolls up to read, or stops it. */
export function useAlFinal<E extends HTMLElement>(renglones: unknown) {
  const lista: RefObject<E | null> = useRef<E>(null)
  const [sigue, setSigue] = useState(true)
  const parada = useRef(false)
  const bajar = () => lista.current?.scrollTo({ top: lista.current.scrollHeight })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new line is read along
  useEffect(() => {
    if (sigue) bajar()
  }, [renglones, sigue])
  const seguir = (si: boolean) => {
    parada.current = !si
    setSigue(si)
  }
  const irAlInicio = () => {
    seguir(false)
    lista.current?.scrollTo({ top: 0 })
  }
  const irAlFinal = () => {
    seguir(true)
    bajar()
  }
  const alDesplazar = () => {
    const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = lista.current ?? {}
    // Whoever has stopped it reads the last lines, too.
    setSigue(!parada.current && scrollHeight - scrollTop - clientHeight < CERCA)
  }
  return { lista, sigue, alternar: () => seguir(!sigue), irAlInicio, irAlFinal, alDesplazar }
}
