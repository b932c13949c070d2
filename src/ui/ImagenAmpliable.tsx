import { type PointerEvent, useEffect, useRef } from 'react'
import { GiroImagen } from './GiroImagen'
import { Icono } from './Icono'
import { Imagen } from './Imagen'
import { acercar, estaAmpliada, mover, type Punto, SIN_ZOOM, type Zoom } from './zoom'

interface PropsAmpliable {
  referencia: string
  /** Belongs to whoever shows the picture, since it also decides whether a drag turns the page. */
  zoom: Zoom
  alCambiar: (zoom: Zoom) => void
  alTocar?: () => unknown
  /** The wheel alone zooms; else only with Ctrl, so that the page can scroll. */
  rueda?: boolean
  margen?: string
  colorError?: string
  colorProgreso?: string
  alt?: string
}

const DOBLE_TOQUE_MS = 300
const QUIETO_PX = 6

const distancia = (a: Punto, b: Punto) => Math.hypot(a.x - b.x, a.y - b.y)

/** A picture that grows under two fingers or the wheel, up to five times; a double tap puts it back. */
export function ImagenAmpliable({
  referencia,
  zoom,
  alCambiar,
  alTocar,
  rueda,
  margen = '0',
  colorError = 'inherit',
  colorProgreso,
  alt,
}: PropsAmpliable) {
  const caja = useRef<HTMLDivElement>(null)
  const dedos = useRef(new Map<number, Punto>())
  const ultimoToque = useRef(0)
  const movido = useRef(0)
  const vigente = useRef({ zoom, alCambiar, rueda })
  useEffect(() => {
    vigente.current = { zoom, alCambiar, rueda }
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
      const actual = vigente.current
      if (!actual.rueda && !evento.ctrlKey) return
      evento.preventDefault()
      actual.alCambiar(acercar(actual.zoom, Math.exp(-evento.deltaY / 300), punto(evento), medidas()))
    }
    // React listens in a way that can't keep the page from scrolling.
    elemento?.addEventListener('wheel', girar, { passive: false })
    return () => elemento?.removeEventListener('wheel', girar)
  }, [])

  const bajar = (evento: PointerEvent) => {
    if (evento.button !== 0) return
    // The first finger of a new gesture; an old one may have ended elsewhere.
    if (evento.isPrimary) dedos.current.clear()
    dedos.current.set(evento.pointerId, punto(evento))
    if (dedos.current.size === 1) movido.current = 0
    if (estaAmpliada(zoom) || dedos.current.size === 2)
      evento.currentTarget.setPointerCapture(evento.pointerId)
  }

  const arrastrar = (evento: PointerEvent) => {
    const antes = dedos.current.get(evento.pointerId)
    if (!antes) return
    const ahora = punto(evento)
    const otro = [...dedos.current].find(([id]) => id !== evento.pointerId)?.[1]
    dedos.current.set(evento.pointerId, ahora)
    movido.current += distancia(antes, ahora)
    if (otro) {
      const medio = { x: (ahora.x + otro.x) / 2, y: (ahora.y + otro.y) / 2 }
      alCambiar(acercar(zoom, distancia(ahora, otro) / Math.max(1, distancia(antes, otro)), medio, medidas()))
    } else if (estaAmpliada(zoom)) alCambiar(mover(zoom, ahora.x - antes.x, ahora.y - antes.y, medidas()))
  }

  const soltar = (evento: PointerEvent) => {
    if (!dedos.current.delete(evento.pointerId) || dedos.current.size > 0 || movido.current > QUIETO_PX)
      return
    const doble = evento.timeStamp - ultimoToque.current < DOBLE_TOQUE_MS
    ultimoToque.current = evento.timeStamp
    if (doble) alCambiar(SIN_ZOOM)
    else if (!estaAmpliada(zoom)) void alTocar?.()
  }

  return (
    <div
      ref={caja}
      onPointerDown={bajar}
      onPointerMove={arrastrar}
      onPointerUp={soltar}
      onPointerCancel={evento => dedos.current.delete(evento.pointerId)}
      style={{
        height: '100%',
        padding: margen,
        overflow: 'hidden',
        touchAction: estaAmpliada(zoom) ? 'none' : 'pan-y',
        cursor: estaAmpliada(zoom) ? 'grab' : alTocar && 'zoom-in',
      }}
    >
      <div
        style={{
          height: '100%',
          transform: `translate(${zoom.x}px, ${zoom.y}px) scale(${zoom.escala})`,
        }}
      >
        <Imagen
          referencia={referencia}
          ajuste="contain"
          alt={alt}
          etiqueta="Visor artículo"
          cargando={<GiroImagen tamano={40} color={colorProgreso} />}
          sustituto={
            <span style={{ display: 'grid', placeItems: 'center', height: '100%', color: colorError }}>
              <Icono nombre="broken_image" tamano={64} />
            </span>
          }
        />
      </div>
    </div>
  )
}
