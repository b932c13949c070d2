import { type RefObject, useEffect, useRef, useState } from 'react'

/** As far above the end one still looks at it. */
const CERCA = 80

/** A list that grows at its end stays there, until somebody scrolls up to read. */
export function useAlFinal<E extends HTMLElement>(renglones: unknown) {
  const lista: RefObject<E | null> = useRef<E>(null)
  const [sigue, setSigue] = useState(true)
  const irAlFinal = () => lista.current?.scrollTo({ top: lista.current.scrollHeight })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each new line is read along
  useEffect(() => {
    if (sigue) irAlFinal()
  }, [renglones, sigue])
  const alDesplazar = () => {
    const { scrollHeight = 0, scrollTop = 0, clientHeight = 0 } = lista.current ?? {}
    setSigue(scrollHeight - scrollTop - clientHeight < CERCA)
  }
  return { lista, sigue, alternar: () => setSigue(!sigue), irAlFinal, alDesplazar }
}
