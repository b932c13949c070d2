import { useLayoutEffect } from 'react'

/** Banners keep off a bar at the foot of a page, or off a column along its right side, for as long as it shows. */
export function useMargenAvisos(lugar: 'pie' | 'lado', ancho: number, activo: boolean): void {
  useLayoutEffect(() => {
    if (!activo) return
    const { style } = document.documentElement
    const margen = `--margen-avisos-${lugar}`
    style.setProperty(margen, `${ancho}px`)
    return () => void style.removeProperty(margen)
  }, [lugar, ancho, activo])
}
