import {
  type RefObject,
  useEffect,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import type { PropsMotor } from './PropsLista'
import { tabulables } from './tabulables'
import { useElementoActual } from './useElementoActual'
import { useRenglones } from './useRenglones'

const DE_TEXTO = /^(text|search|tel|url|email|password|number)$/

interface Lugar {
  indice: number
  total: number
  columnas: number
  renglonesPorPagina: number
  enCirculo: boolean
}

/** Where a key leads from the current element. */
function destinoDeTecla(
  tecla: string,
  { indice, total, columnas, renglonesPorPagina, enCirculo }: Lugar,
): number | undefined {
  const porPagina = Math.max(1, renglonesPorPagina - 1) * columnas
  const pasos: Record<string, number> = {
    Home: 0,
    End: total - 1,
    ArrowDown: indice + columnas,
    ArrowUp: indice - columnas,
    PageDown: Math.min(indice + porPagina, total - 1),
    PageUp: Math.max(indice - porPagina, 0),
    ...(columnas > 1 && { ArrowRight: indice + 1, ArrowLeft: indice - 1 }),
  }
  const nuevo = pasos[tecla]
  if (nuevo === undefined || (nuevo >= 0 && nuevo < total)) return nuevo
  return enCirculo && columnas === 1 ? (nuevo + total) % total : indice
}

interface Medidas {
  marco: RefObject<HTMLDivElement | null>
  columnas: number
  altoEncabezado: number
}

/** The element, or a control in it, that a key led to has the focus as soon as it is drawn. */
function useFocoTrasDibujo(marco: Medidas['marco'], indice: number) {
  const enfocarTrasDibujo = useRef<{ control: number }>(undefined)
  useLayoutEffect(() => {
    const pendiente = enfocarTrasDibujo.current
    const elemento = pendiente && marco.current?.querySelector<HTMLElement>(`[data-indice="${indice}"]`)
    if (!elemento) return
    enfocarTrasDibujo.current = undefined
    const destino = (pendiente.control >= 0 && tabulables(elemento)[pendiente.control]) || elemento
    destino.focus({ preventScroll: true })
    if (destino instanceof HTMLInputElement && DE_TEXTO.test(destino.type)) destino.select()
  })
  return enfocarTrasDibujo
}

/** Whether Enter takes the current element: from the start, or once a key has shown which one that is. */
function useGuiada(siempre: boolean) {
  const [guiada, setGuiada] = useState(siempre)
  // What was searched for is found a moment later, as right after a start: Enter takes it then.
  const [eraGuiada, setEraGuiada] = useState(siempre)
  if (eraGuiada !== siempre) {
    setEraGuiada(siempre)
    setGuiada(siempre)
  }
  return [guiada, setGuiada] as const
}

interface Recorrido {
  id: string
  indice: number
  guiada: boolean
  setGuiada: (guiada: boolean) => void
  irA: (indice: number, control?: number, enfocar?: boolean) => void
  destino: (tecla: string) => number | undefined
}

/** What others may ask of a list, mostly the search field above it. */
function useManejo<T>(
  { elementos, clave, alPulsarEnter, alAbrir, alMarcar, ref }: PropsMotor<T>,
  { id, indice, guiada, setGuiada, irA, destino }: Recorrido,
) {
  const total = elementos.length
  /** What was just shown is the current one before it is drawn as such. */
  let enfocable = Math.max(indice, 0)
  useImperativeHandle(ref, () => ({
    mostrar(buscada) {
      const lugar = elementos.findIndex(elemento => clave(elemento) === buscada)
      if (lugar < 0) return false
      irA(lugar, -1, false)
      enfocable = lugar
      return true
    },
    enfocar: () => irA(enfocable),
    senalar() {
      setGuiada(true)
      return total > 0
    },
    tecla(evento) {
      const elemento = elementos[indice]
      if (evento.key === 'Enter') {
        const hacer = alPulsarEnter ?? alAbrir ?? alMarcar
        if (!guiada || elemento === undefined || !hacer) return false
        hacer(elemento, false)
        return true
      }
      const nuevo = /^(ArrowLeft|ArrowRight|Home|End)$/.test(evento.key) ? undefined : destino(evento.key)
      if (nuevo === undefined || total === 0) return false
      // The first key only shows where one is.
      const aqui = guiada ? nuevo : indice
      irA(aqui, -1, false)
      setGuiada(true)
      // The focus stays in the field; this tells screen readers what the keys lead to.
      ;(evento.target as Element).setAttribute('aria-activedescendant', `${id}-${aqui}`)
      return true
    },
  }))
}

/** Where one is in a list, which of its rows are in view, and the ways from there to any other element. */
export function useRecorrido<T>(motor: PropsMotor<T>, { marco, columnas, altoEncabezado }: Medidas) {
  const { elementos, clave, alto, medir, separacion = 0, alRecorrer, reiniciarCon, alFinal, tabla } = motor
  const { guiada: guiadaSiempre = false } = motor
  const id = useId()
  const total = elementos.length
  const actual = useElementoActual(elementos, clave)
  const { indice } = actual
  const [guiada, setGuiada] = useGuiada(guiadaSiempre)
  const { renglones, virtual } = useRenglones({
    marco,
    elementos,
    clave,
    columnas,
    alto,
    medir,
    separacion,
    altoEncabezado,
    fijos: tabla,
    actual: indice,
  })

  const enfocarTrasDibujo = useFocoTrasDibujo(marco, indice)
  const irA = (nuevo: number, control = -1, enfocar = true) => {
    const elemento = actual.poner(nuevo)
    if (elemento === undefined) return
    alRecorrer?.(elemento)
    virtual.scrollToIndex(Math.floor(nuevo / columnas), { align: 'auto' })
    if (enfocar) enfocarTrasDibujo.current = { control }
  }

  const empezadaCon = useRef(reiniciarCon)
  // Before anybody who shows it asks for an element of the new list.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list starts again for this reason alone
  useLayoutEffect(() => {
    // Also runs when a tab that was hidden shows again.
    if (empezadaCon.current === reiniciarCon) return
    empezadaCon.current = reiniciarCon
    actual.reiniciar()
    setGuiada(guiadaSiempre)
    virtual.scrollToOffset(0)
  }, [reiniciarCon])

  const ultimoVisible = virtual.range?.endIndex ?? 0
  // Where a filter leaves nothing the end is there at once: what it lets through may all be older.
  const cerca = ultimoVisible >= renglones - 5
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each time that the end comes near, in each list
  useEffect(() => {
    if (cerca) alFinal?.()
  }, [cerca, total, reiniciarCon])

  const destino = (tecla: string) =>
    destinoDeTecla(tecla, {
      indice,
      total,
      columnas,
      renglonesPorPagina: Math.floor((marco.current?.clientHeight ?? 0) / (alto + separacion)),
      // In a picker the arrows go round.
      enCirculo: guiadaSiempre,
    })

  useManejo(motor, { id, indice, guiada, setGuiada, irA, destino })

  return { id, indice, guiada, renglones, virtual, poner: actual.poner, irA, destino }
}
