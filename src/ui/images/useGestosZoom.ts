import { type PointerEvent, type RefObject, useEffect, useRef } from 'react'
import { acercar, estaAmpliada, mover, type Punto, type Zoom } from './zoom'

interface OpcionesGestos {
  zoom: Zoom
  alCambiar: (zoom: Zoom) => void
  /** The wheel alone zooms; else only with Ctrl, so that the page can scroll. */
  rueda?: boolean
  /** One finger moves what is zoomed; else it is left to whoever draws with it. */
  unDedoMueve: boolean
}

const distancia = (a: Punto, b: Punto) => Math.hypot(a.x - b.x, a.y - b.y)

/** Two fingers, or the wheel, grow what stands in a box. Call these from its pointer events. */
export function useGestosZoom(caja: RefObject<HTMLElement | null>, opciones: OpcionesGestos) {
  const dedos = useRef(new Map<number, Punto>())
  /** How far the fingers of this gesture have gone, which tells a tap from a drag. */
  const recorrido = useRef(0)
  const vigentes = useRef(opciones)
  useEffect(() => {
    vigentes.current = opciones
  })

  const medidas = () => {
    const { clientWidth: ancho = 1, clientHeight: alto = 1 } = caja.current ?? {}
    return { ancho, alto }
  }
  /** Counted from the middle of the box. */
  const punto = ({ clientX, clientY }: { clientX: number; clientY: number }): Punto => {
    const { left = 0, top = 0, width = 0, height = 0 } = caja.current?.getBoundingClientRect() ?? {}
    return { x: clientX - left - width / 2, y: clientY - top - height / 2 }
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: one listener that reads what is in force
  useEffect(() => {
    const elemento = caja.current
    const girar = (evento: WheelEvent) => {
      const { rueda, zoom, alCambiar } = vigentes.current
      if (!rueda && !evento.ctrlKey) return
      evento.preventDefault()
      alCambiar(acercar(zoom, Math.exp(-evento.deltaY / 300), punto(evento), medidas()))
    }
    // React listens in a way that can't keep the page from scrolling.
    elemento?.addEventListener('wheel', girar, { passive: false })
    return () => elemento?.removeEventListener('wheel', girar)
  }, [])

  return {
    recorrido,
    /** Answers how many fingers are down. */
    bajar(evento: PointerEvent): number {
      if (evento.button !== 0) return 0
      // The first finger of a new gesture; an old one may have ended elsewhere.
      if (evento.isPrimary) {
        dedos.current.clear()
        recorrido.current = 0
      }
      dedos.current.set(evento.pointerId, punto(evento))
      const { zoom, unDedoMueve } = vigentes.current
      if (dedos.current.size === 2 || (unDedoMueve && estaAmpliada(zoom)))
        evento.currentTarget.setPointerCapture(evento.pointerId)
      return dedos.current.size
    },
    mover(evento: PointerEvent): void {
      const antes = dedos.current.get(evento.pointerId)
      if (!antes) return
      const { zoom, alCambiar, unDedoMueve } = vigentes.current
      const ahora = punto(evento)
      const otro = [...dedos.current].find(([id]) => id !== evento.pointerId)?.[1]
      dedos.current.set(evento.pointerId, ahora)
      recorrido.current += distancia(antes, ahora)
      if (otro) {
        const medio = { x: (ahora.x + otro.x) / 2, y: (ahora.y + otro.y) / 2 }
        const factor = distancia(ahora, otro) / Math.max(1, distancia(antes, otro))
        // Two fingers that go the same way take the picture along.
        const corrido = mover(zoom, (ahora.x - antes.x) / 2, (ahora.y - antes.y) / 2, medidas())
        alCambiar(acercar(corrido, factor, medio, medidas()))
      } else if (unDedoMueve && estaAmpliada(zoom))
        alCambiar(mover(zoom, ahora.x - antes.x, ahora.y - antes.y, medidas()))
    },
    olvidar: () => dedos.current.clear(),
    /** True when the last finger has left. */
    soltar: (evento: PointerEvent): boolean =>
      dedos.current.delete(evento.pointerId) && dedos.current.size === 0,
  }
}
