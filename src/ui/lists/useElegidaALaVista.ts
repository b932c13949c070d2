import { type RefObject, useEffect, useRef } from 'react'

/**
 * As the `ref` of a row of chips of which one says where one is: on a phone it may lie past the edge, unless somebody has just
 * tapped it. The page itself stays where it is.
 */
export function useElegidaALaVista(elegida: string): RefObject<HTMLDivElement | null> {
  const tira = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const ficha = elegida && tira.current?.querySelector('[aria-pressed=true]')
    if (!tira.current || !ficha) return
    const [marco, suya] = [tira.current.getBoundingClientRect(), ficha.getBoundingClientRect()]
    // Into the middle: chips grow a little once more is known of them.
    if (suya.left < marco.left || suya.right > marco.right)
      tira.current.scrollLeft += (suya.left + suya.right - marco.left - marco.right) / 2
  }, [elegida])
  return tira
}
