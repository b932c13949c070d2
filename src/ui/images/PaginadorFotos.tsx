/*
 * Lays the pictures out in one row and shifts it by whole widths for the index and by pixels for
 * the drag under way. The index and the zoom belong to the parent; only the drag is kept here. A
 * press is noted in bajar, becomes a drag in mover once it has travelled far enough, and soltar
 * decides whether the parent is asked for a neighbour. Only the current picture and those beside
 * it are mounted.
 */
import { type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { ImagenAmpliable } from './ImagenAmpliable'
import { estaAmpliada, SIN_ZOOM, type Zoom } from './zoom'

interface PropsPaginador {
  imagenes: readonly string[]
  indice: number
  alCambiarIndice: (indice: number) => void
  /** Of the picture in view. */
  zoom: Zoom
  alCambiarZoom: (zoom: Zoom) => void
  alTocar?: (indice: number) => unknown
  rueda?: boolean
  margen?: string
  colorError?: string
  colorProgreso?: string
  /** Puts something around each picture. */
  envolver?: (imagen: ReactNode, indice: number) => ReactNode
}

/**
 * A press that moves less than this stays a possible tap for the picture inside.
 */
const INICIO_PX = 8
const PARTE_QUE_PASA = 0.18

const nada = () => {}

/** Pictures side by side, turned by finger, mouse or pen. While one is zoomed the drag belongs to it. */
export function PaginadorFotos({
  imagenes,
  indice,
  alCambiarIndice,
  zoom,
  alCambiarZoom,
  alTocar,
  envolver = imagen => imagen,
  ...aspecto
}: PropsPaginador) {
  const inicio = useRef<{ id: number; x: number }>(undefined)
  const [arrastre, setArrastre] = useState(0)

  const bajar = (evento: PointerEvent) => {
    // A second finger is a pinch, not a turn.
    const gira = evento.isPrimary && evento.button === 0 && !estaAmpliada(zoom)
    // A press that can't turn the page also clears the start, so that mover and soltar ignore it
    // and a drag already begun is dropped.
    inicio.current = gira ? { id: evento.pointerId, x: evento.clientX } : undefined
    setArrastre(0)
  }
  const mover = (evento: PointerEvent) => {
    if (inicio.current?.id !== evento.pointerId || evento.buttons === 0) return
    const dx = evento.clientX - inicio.current.x
    if (!arrastre && Math.abs(dx) < INICIO_PX) return
    // Captured only now: from here on the pointer's events go to this box, so the picture inside
    // doesn't take the release for a tap.
    if (!arrastre) evento.currentTarget.setPointerCapture(evento.pointerId)
    // Past the first or last picture the row follows at a quarter of the finger's pace.
    const borde = (indice === 0 && dx > 0) || (indice === imagenes.length - 1 && dx < 0)
    setArrastre(borde ? dx / 4 : dx)
  }
  const soltar = (evento: PointerEvent) => {
    if (inicio.current?.id !== evento.pointerId) return
    inicio.current = undefined
    const parte = arrastre / (evento.currentTarget.clientWidth || 1)
    setArrastre(0)
    // Dragging left is negative and goes forward: in a box 400 wide, -80 gives -0.2, beyond 0.18,
    // so the index grows by one.
    const nuevo = indice - (Math.abs(parte) > PARTE_QUE_PASA ? Math.sign(parte) : 0)
    // A long pull at an edge can still pass the threshold; the missing neighbour is what stops it
    // there.
    if (nuevo !== indice && imagenes[nuevo] !== undefined) alCambiarIndice(nuevo)
  }

  return (
    <div
      style={{ height: '100%', overflow: 'hidden', touchAction: 'pan-y', WebkitUserSelect: 'none' }}
      onPointerDown={bajar}
      onPointerMove={mover}
      onPointerUp={soltar}
      onPointerCancel={soltar}
    >
      <div
        style={{
          display: 'flex',
          height: '100%',
          transform: `translateX(calc(${-indice * 100}% + ${arrastre}px))`,
          transition: arrastre ? 'none' : 'transform 220ms cubic-bezier(0, 0, 0.58, 1)',
        }}
      >
        {imagenes.map((referencia, n) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: the same picture may stand in two places
            key={`${referencia}-${n}`}
            style={{ flex: '0 0 100%', minWidth: 0 }}
            aria-hidden={n !== indice}
          >
            {Math.abs(n - indice) <= 1 &&
              envolver(
                <ImagenAmpliable
                  {...aspecto}
                  referencia={referencia}
                  alt={`Imagen ${n + 1} de ${imagenes.length}`}
                  zoom={n === indice ? zoom : SIN_ZOOM}
                  alCambiar={n === indice ? alCambiarZoom : nada}
                  alTocar={alTocar && (() => alTocar(n))}
                />,
                n,
              )}
          </div>
        ))}
      </div>
    </div>
  )
}
