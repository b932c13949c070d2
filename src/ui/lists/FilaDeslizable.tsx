import { styled } from '@mui/material/styles'
import { type PointerEvent, type ReactNode, type SyntheticEvent, useRef, useState } from 'react'
import { intentar } from '../dialogs/intentar'
import { Icono } from '../text/Icono'

interface Gesto {
  icono: string
  /** What it does, where its sign alone doesn't tell. */
  etiqueta?: string
  color: string
  alDeslizar: () => unknown
}

interface PropsDeslizable {
  /** What a finger does that pushes the row to the right … */
  derecha?: Gesto
  /** … and to the left. */
  izquierda?: Gesto
  /** A long press on a phone, the right button of a mouse. */
  alMantener?: () => unknown
  children: ReactNode
}

const Marco = styled('div')({
  position: 'relative',
  display: 'grid',
  height: '100%',
  minWidth: 0,
  // Up and down still scrolls the list.
  touchAction: 'pan-y',
  '& > .fondo': {
    position: 'absolute',
    inset: 1,
    display: 'flex',
    alignItems: 'center',
    gap: 8,
    padding: '0 20px',
    borderRadius: 14,
    color: '#fff',
  },
  '& > .frente': { position: 'relative', minWidth: 0, height: '100%', transition: 'transform 200ms' },
  '&.deslizando > .frente': { transition: 'none' },
})

/** So far a finger may shake before it means a direction. */
const HOLGURA_PX = 12
const PARTE_DEL_ANCHO = 0.3

type Lado = 'derecha' | 'izquierda'

/** A menu of the row is drawn elsewhere, and what is pressed in it arrives here, too. */
const esDeLaFila = ({ currentTarget, target }: SyntheticEvent) => currentTarget.contains(target as Node)

/** A row that does something when a finger pushes it sideways, and comes back. Its buttons must do the same. */
export function FilaDeslizable({ children, alMantener, ...gestos }: PropsDeslizable) {
  const frente = useRef<HTMLDivElement>(null)
  const inicio = useRef<{ x: number; y: number }>(undefined)
  const [lado, setLado] = useState<Lado>()
  const gesto = lado && gestos[lado]

  const avance = ({ clientX }: PointerEvent) => {
    const dx = clientX - (inicio.current?.x ?? clientX)
    return lado === 'derecha' ? Math.max(dx, 0) : Math.min(dx, 0)
  }
  const poner = (px: number) => {
    frente.current!.style.transform = px ? `translateX(${px}px)` : ''
  }
  const mover = (evento: PointerEvent) => {
    if (!inicio.current) return
    if (lado) return poner(avance(evento))
    const dx = evento.clientX - inicio.current.x
    const dy = evento.clientY - inicio.current.y
    if (Math.hypot(dx, dy) < HOLGURA_PX) return
    const nuevo = dx > 0 ? 'derecha' : 'izquierda'
    if (Math.abs(dx) > Math.abs(dy) && gestos[nuevo]) setLado(nuevo)
    else inicio.current = undefined
  }
  const soltar = (evento: PointerEvent) => {
    const bastante = frente.current!.clientWidth * PARTE_DEL_ANCHO
    if (gesto && evento.type === 'pointerup' && Math.abs(avance(evento)) >= bastante) void gesto.alDeslizar()
    poner(0)
    inicio.current = undefined
    setLado(undefined)
  }
  return (
    <Marco
      data-desliza
      className={lado && 'deslizando'}
      onPointerDown={evento => {
        const { pointerType, isPrimary, clientX, clientY } = evento
        if (pointerType === 'touch' && isPrimary && esDeLaFila(evento))
          inicio.current = { x: clientX, y: clientY }
      }}
      onPointerMove={mover}
      onPointerUp={soltar}
      onPointerCancel={soltar}
      onContextMenu={evento => {
        if (!alMantener || !esDeLaFila(evento)) return
        evento.preventDefault()
        void intentar(alMantener)
      }}
    >
      {gesto && (
        <div
          className="fondo"
          style={{ backgroundColor: gesto.color, justifyContent: lado === 'derecha' ? 'start' : 'end' }}
        >
          <Icono nombre={gesto.icono} tamano={24} />
          {gesto.etiqueta && <strong>{gesto.etiqueta}</strong>}
        </div>
      )}
      <div className="frente" ref={frente}>
        {children}
      </div>
    </Marco>
  )
}
