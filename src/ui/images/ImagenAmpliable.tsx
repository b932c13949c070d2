import { type PointerEvent, useRef } from 'react'
import { Icono } from '../text/Icono'
import { GiroImagen } from './GiroImagen'
import { Imagen } from './Imagen'
import { useGestosZoom } from './useGestosZoom'
import { estaAmpliada, SIN_ZOOM, type Zoom } from './zoom'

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
  const ultimoToque = useRef(Number.NEGATIVE_INFINITY)
  const gestos = useGestosZoom(caja, { zoom, alCambiar, rueda, unDedoMueve: true })

  const soltar = (evento: PointerEvent) => {
    if (!gestos.soltar(evento) || gestos.recorrido.current > QUIETO_PX) return
    const doble = evento.timeStamp - ultimoToque.current < DOBLE_TOQUE_MS
    ultimoToque.current = evento.timeStamp
    if (doble) alCambiar(SIN_ZOOM)
    else if (!estaAmpliada(zoom)) void alTocar?.()
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: where a long press opened a menu, the finger that leaves is no tap
    <div
      ref={caja}
      onPointerDown={gestos.bajar}
      onPointerMove={gestos.mover}
      onPointerUp={soltar}
      onPointerCancel={gestos.soltar}
      onContextMenu={gestos.olvidar}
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
