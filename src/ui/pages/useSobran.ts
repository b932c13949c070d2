import { type RefObject, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

/** A longer title may be cut off. */
const SITIO_TITULO = 200
const ALTO_RENGLON = 30

/** Whether a title has less room than it needs. On a phone it goes on in a second line. */
const apretado = ({ clientWidth, clientHeight, scrollWidth }: Element) =>
  clientWidth < SITIO_TITULO && (scrollWidth > clientWidth + 1 || clientHeight > ALTO_RENGLON)

/**
 * How many buttons of a header have to go for its title to have its place, `tope` at most: one after the other, before anybody sees it.
 * `cuales` names them; the mark lies among them.
 */
export function useSobran(tope: number, cuales: string): [number, RefObject<HTMLElement | null>] {
  const marca = useRef<HTMLElement>(null)
  const [{ de, cuantos }, fijar] = useState({ de: cuales, cuantos: 0 })
  const sobran = de === cuales ? Math.min(cuantos, tope) : 0
  useLayoutEffect(() => {
    const barra = marca.current?.closest('header')
    if (!barra) return
    let ancho = barra.clientWidth
    const vigia = new ResizeObserver(() => {
      if (ancho === barra.clientWidth) return
      ancho = barra.clientWidth
      flushSync(() => fijar({ de: cuales, cuantos: 0 }))
    })
    vigia.observe(barra)
    return () => vigia.disconnect()
  }, [cuales])
  useLayoutEffect(() => {
    const titulo = marca.current?.closest('header')?.querySelector('.titulo > h1:not(.solo-lectores)')
    if (sobran < tope && titulo && apretado(titulo)) fijar({ de: cuales, cuantos: sobran + 1 })
  })
  return [sobran, marca]
}
