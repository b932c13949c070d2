import { defaultRangeExtractor, observeElementRect, useVirtualizer } from '@tanstack/react-virtual'
import { type RefObject, useMemo } from 'react'

interface OpcionesRenglones<T> {
  marco: RefObject<HTMLDivElement | null>
  elementos: readonly T[]
  clave: (elemento: T) => string | number
  /** How many elements stand side by side. */
  columnas: number
  alto: number
  /** Their heights differ: each is measured. */
  medir?: boolean
  separacion: number
  altoEncabezado: number
  /** What stays in view above and below them. */
  fijos?: { altoEncabezado: number; altoPie: number }
  /** The current element is always there, so that the keyboard never loses its place. */
  actual: number
}

/** Which rows of a list are in view, and where. */
export function useRenglones<T>({
  marco,
  elementos,
  clave,
  columnas,
  alto,
  medir,
  separacion,
  altoEncabezado,
  fijos,
  actual,
}: OpcionesRenglones<T>) {
  const renglones = columnas && Math.ceil(elementos.length / columnas)
  /**
   * The virtual list notices that its rows have another height by getting another function here. A height that was measured
   * belongs to its element: with another one before it, that stands elsewhere.
   */
  const medidos = medir && elementos
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  const getItemKey = useMemo(
    () => (renglon: number) => {
      const primero = medidos ? medidos[renglon * columnas] : undefined
      return primero ? clave(primero) : renglon
    },
    [alto, medidos, columnas],
  )
  const virtual = useVirtualizer<HTMLDivElement, HTMLDivElement>({
    count: renglones,
    getScrollElement: () => marco.current,
    getItemKey,
    estimateSize: () => alto,
    gap: separacion,
    overscan: columnas > 1 ? 2 : 4,
    scrollMargin: altoEncabezado,
    scrollPaddingStart: fijos?.altoEncabezado ?? 0,
    scrollPaddingEnd: fijos?.altoPie ?? 0,
    initialRect: { width: 0, height: 600 },
    // Under another page, and in a test without layout, it has no height: what was there stays.
    observeElementRect: (lista, avisar) =>
      observeElementRect(lista, medida => {
        if (medida.height > 0) avisar(medida)
      }),
    rangeExtractor: rango => {
      const visibles = defaultRangeExtractor(rango)
      const fijo = Math.floor(actual / columnas)
      if (fijo < 0 || fijo >= renglones || visibles.includes(fijo)) return visibles
      return fijo < (visibles[0] ?? 0) ? [fijo, ...visibles] : [...visibles, fijo]
    },
  })
  return { renglones, virtual }
}
