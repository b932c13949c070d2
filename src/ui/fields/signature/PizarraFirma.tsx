/*
 * Draws a pad on a canvas and hands each finished stroke to its parent. A press begins the stroke,
 * moves add to it, and a lift or a cancelled touch gives the parent a new list with the stroke at
 * its end. Until then the stroke is held twice: in a ref, which the handlers read, and in state,
 * which brings about the next drawing. One layout effect follows the size of the element, the
 * other repaints everything from the points.
 */
import { type PointerEvent, useLayoutEffect, useRef, useState } from 'react'
import type { Punto } from '../../images/zoom'
import { dibujarTrazos, type Trazo } from './trazos'

interface PropsPizarra {
  trazos: readonly Trazo[]
  alCambiar: (trazos: readonly Trazo[]) => void
}

/** A white field to sign on, with finger, pen or mouse. Its strokes belong to whoever shows it. */
export function PizarraFirma({ trazos, alCambiar }: PropsPizarra) {
  const lienzo = useRef<HTMLCanvasElement>(null)
  const [enCurso, setEnCurso] = useState<Trazo>([])
  /** All of the stroke: a quick pen is lifted before its last move has been drawn. */
  const trazo = useRef<Trazo>([])
  const [tamano, setTamano] = useState({ ancho: 0, alto: 0 })

  useLayoutEffect(() => {
    const elemento = lienzo.current
    if (!elemento) return
    const medir = () => setTamano({ ancho: elemento.clientWidth, alto: elemento.clientHeight })
    medir()
    const vigia = new ResizeObserver(medir)
    vigia.observe(elemento)
    return () => vigia.disconnect()
  }, [])

  const densidad = globalThis.devicePixelRatio || 1
  useLayoutEffect(() => {
    const pluma = lienzo.current?.getContext('2d')
    if (!pluma) return
    // Points are in CSS pixels, the canvas has `densidad` times as many: at 2, a point at x 10
    // lands on pixel 20. The transform is set, not multiplied, so repeated drawings don't add up.
    pluma.setTransform(densidad, 0, 0, densidad, 0, 0)
    pluma.clearRect(0, 0, tamano.ancho, tamano.alto)
    dibujarTrazos(pluma, [...trazos, enCurso])
  }, [trazos, enCurso, tamano, densidad])

  const punto = ({ clientX, clientY }: { clientX: number; clientY: number }): Punto => {
    const { left, top } = lienzo.current!.getBoundingClientRect()
    return { x: clientX - left, y: clientY - top }
  }
  const seguir = (puntos: Trazo) => {
    // The ref changes at once, the state only with the next render.
    trazo.current = puntos
    setEnCurso(puntos)
  }
  const bajar = (evento: PointerEvent<HTMLCanvasElement>) => {
    if (!evento.isPrimary || evento.button !== 0) return
    // With the pointer captured, a stroke that runs over the edge still gets its moves and its
    // lift here.
    evento.currentTarget.setPointerCapture(evento.pointerId)
    seguir([punto(evento)])
  }
  const trazar = (evento: PointerEvent<HTMLCanvasElement>) => {
    // An empty ref means that no stroke has begun: a mouse that merely passes over leaves nothing.
    if (trazo.current.length === 0 || !evento.isPrimary) return
    // A fast pen moves several times between two frames.
    const pasos = evento.nativeEvent.getCoalescedEvents?.() ?? []
    seguir([...trazo.current, ...(pasos.length > 0 ? pasos : [evento]).map(punto)])
  }
  const levantar = () => {
    if (trazo.current.length === 0) return
    alCambiar([...trazos, trazo.current])
    seguir([])
  }

  return (
    <canvas
      ref={lienzo}
      role="img"
      aria-label={trazos.length > 0 ? 'Firma capturada' : 'Espacio para firmar'}
      width={tamano.ancho * densidad}
      height={tamano.alto * densidad}
      onPointerDown={bajar}
      onPointerMove={trazar}
      onPointerUp={levantar}
      onPointerCancel={levantar}
      style={{
        display: 'block',
        width: '100%',
        height: '100%',
        background: '#fff',
        touchAction: 'none',
        cursor: 'crosshair',
      }}
    />
  )
}
