import {
  type HTMLAttributes,
  type KeyboardEvent,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react'

/** A finger that rests this long takes hold; one that moves before that scrolls. */
const AGARRE_MS = 180
const UMBRAL = 6
/** Near an edge of the part that scrolls it moves along. */
const ORILLA = 48

const PASOS: Record<string, 'antes' | 'despues' | 'arriba' | 'abajo'> = {
  ArrowLeft: 'antes',
  ArrowRight: 'despues',
  ArrowUp: 'arriba',
  ArrowDown: 'abajo',
}

interface Agarre {
  lugar: number
  elemento: HTMLElement
  puntero: number
  x: number
  y: number
  enMano: boolean
  reloj?: ReturnType<typeof setTimeout>
}

const lugaresDe = (marco: HTMLElement | null) => [
  ...(marco?.querySelectorAll<HTMLElement>('[data-lugar]') ?? []),
]

/** Arrows walk from one to the next, with Shift they take it along. */
function useFlechas<E extends HTMLElement>(
  marco: RefObject<E | null>,
  mover: (desde: number, hasta: number) => void,
) {
  const enfocar = useRef<number>(undefined)
  const lugares = () => lugaresDe(marco.current)

  // What changes places loses the focus on the way.
  useLayoutEffect(() => {
    if (enfocar.current === undefined) return
    const lugar = lugares()[enfocar.current]
    enfocar.current = undefined
    lugar?.querySelector<HTMLElement>('button, [tabindex]')?.focus()
  })

  const vecino = (desde: number, tecla: string): number => {
    const todos = lugares()
    const columnas = todos.findIndex(lugar => lugar.offsetTop > todos[0]!.offsetTop)
    const salto = columnas < 1 ? todos.length : columnas
    return desde + { antes: -1, despues: 1, arriba: -salto, abajo: salto }[PASOS[tecla]!]
  }

  return (evento: KeyboardEvent) => {
    const elemento = (evento.target as Element).closest<HTMLElement>('[data-lugar]')
    // There arrows move the cursor, or choose.
    if ((evento.target as Element).closest('input, textarea, [role=combobox]')) return
    if (!elemento || !PASOS[evento.key] || evento.ctrlKey || evento.altKey || evento.metaKey) return
    const desde = Number(elemento.dataset.lugar)
    const hasta = vecino(desde, evento.key)
    if (!lugares()[hasta]) return
    evento.preventDefault()
    if (!evento.shiftKey) return lugares()[hasta]?.querySelector<HTMLElement>('button')?.focus()
    enfocar.current = hasta
    mover(desde, hasta)
  }
}

/** A finger that holds something must not scroll; the browser only asks listeners that it knew from the start. */
function useSinDesplazar<E extends HTMLElement>(
  marco: RefObject<E | null>,
  agarre: RefObject<Agarre | undefined>,
) {
  useEffect(() => {
    const elemento = marco.current
    const alMover = (evento: TouchEvent) => {
      if (agarre.current?.enMano) evento.preventDefault()
    }
    elemento?.addEventListener('touchmove', alMover, { passive: false })
    return () => {
      elemento?.removeEventListener('touchmove', alMover)
    }
  }, [marco, agarre])
}

/**
 * Lets the children of an element change places: dragged by mouse at once, by finger after a moment, by keyboard with
 * Shift and an arrow. Plain arrows walk from one to the next. Each child carries `data-lugar`, its number in the list.
 */
export function useReordenar<E extends HTMLElement>(mover: (desde: number, hasta: number) => void) {
  const marco = useRef<E>(null)
  const agarre = useRef<Agarre>(undefined)
  const soltado = useRef(0)
  const onKeyDown = useFlechas(marco, mover)
  useSinDesplazar(marco, agarre)

  const debajo = (x: number, y: number) => {
    const lugar = document.elementFromPoint(x, y)?.closest<HTMLElement>('[data-lugar]')
    return lugar && marco.current?.contains(lugar) ? lugar : undefined
  }
  const marcar = (destino?: HTMLElement) => {
    for (const lugar of lugaresDe(marco.current)) lugar.toggleAttribute('data-destino', lugar === destino)
  }

  const agarrar = () => {
    const actual = agarre.current
    if (!actual) return
    actual.enMano = true
    actual.elemento.setAttribute('data-en-mano', '')
    marco.current?.setPointerCapture(actual.puntero)
  }

  const soltar = () => {
    const actual = agarre.current
    if (!actual) return
    clearTimeout(actual.reloj)
    agarre.current = undefined
    actual.elemento.removeAttribute('data-en-mano')
    actual.elemento.style.translate = ''
    marcar()
    if (actual.enMano) soltado.current = Date.now()
  }

  const propiedades: HTMLAttributes<E> = {
    onPointerDown: evento => {
      const elemento = (evento.target as Element).closest<HTMLElement>('[data-lugar]')
      if (!elemento || evento.button !== 0 || (evento.target as Element).closest('[data-quieto]')) return
      const { pointerId: puntero, clientX: x, clientY: y } = evento
      agarre.current = { lugar: Number(elemento.dataset.lugar), elemento, puntero, x, y, enMano: false }
      if (evento.pointerType !== 'mouse') agarre.current.reloj = setTimeout(agarrar, AGARRE_MS)
    },
    onPointerMove: evento => {
      const actual = agarre.current
      if (!actual) return
      const [dx, dy] = [evento.clientX - actual.x, evento.clientY - actual.y]
      if (!actual.enMano) {
        if (Math.hypot(dx, dy) < UMBRAL) return
        if (evento.pointerType !== 'mouse') return soltar()
        agarrar()
      }
      actual.elemento.style.translate = `${dx}px ${dy}px`
      marcar(debajo(evento.clientX, evento.clientY))
      desplazar(marco.current!, evento.clientY)
    },
    onPointerUp: evento => {
      const actual = agarre.current
      const destino = actual?.enMano ? debajo(evento.clientX, evento.clientY) : undefined
      soltar()
      const hasta = Number(destino?.dataset.lugar)
      if (actual && destino && hasta !== actual.lugar) mover(actual.lugar, hasta)
    },
    onPointerCancel: soltar,
    // Letting go of something is no press.
    onClickCapture: evento => {
      if (Date.now() - soltado.current > 50) return
      evento.preventDefault()
      evento.stopPropagation()
    },
    onContextMenu: evento => {
      if (agarre.current?.enMano) evento.preventDefault()
    },
    onDragStart: evento => evento.preventDefault(),
    onKeyDown,
  }
  return { ref: marco, ...propiedades }
}

function desplazar(elemento: HTMLElement, y: number) {
  let area = elemento.parentElement
  while (area && area.scrollHeight <= area.clientHeight) area = area.parentElement
  if (!area) return
  const { top, bottom } = area.getBoundingClientRect()
  if (y < top + ORILLA) area.scrollTop -= 12
  if (y > bottom - ORILLA) area.scrollTop += 12
}
