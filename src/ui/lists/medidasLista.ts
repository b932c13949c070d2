import { useLayoutEffect, useRef, useState } from 'react'

/** Of a row for fingers: there a long name has two lines. */
export const ALTO_FILA_DEDO = 58

/** How many columns of this width fit; none until it is known. */
export function useColumnas(
  marco: React.RefObject<HTMLElement | null>,
  ancho: number | undefined,
  separacion: number,
) {
  const [columnas, setColumnas] = useState(0)
  useLayoutEffect(() => {
    const elemento = marco.current
    if (!ancho || !elemento) return
    const medir = () => {
      const caben = Math.max(1, Math.floor((elemento.clientWidth + separacion) / (ancho + separacion)))
      // Under another page it has no width, and will come back as it was.
      setColumnas(antes => (elemento.clientWidth === 0 && antes) || caben)
    }
    medir()
    const vigia = new ResizeObserver(medir)
    vigia.observe(elemento)
    return () => vigia.disconnect()
  }, [marco, ancho, separacion])
  return ancho ? columnas : 1
}

export function useAlto(activo: boolean) {
  const ref = useRef<HTMLDivElement>(null)
  const [alto, setAlto] = useState(0)
  useLayoutEffect(() => {
    const elemento = ref.current
    if (!activo || !elemento) return
    const medir = () => setAlto(elemento.offsetHeight)
    medir()
    const vigia = new ResizeObserver(medir)
    vigia.observe(elemento)
    return () => vigia.disconnect()
  }, [activo])
  return [ref, activo ? alto : 0] as const
}
