import { type FocusEvent, type KeyboardEvent, type MouseEvent, useRef } from 'react'
import { intentar } from '../dialogs/intentar'
import { conDedo } from '../pantalla'
import type { PropsMotor } from './PropsLista'
import { tabulables } from './tabulables'
import type { useRecorrido } from './useRecorrido'

const INTERACTIVOS = 'a[href], button, input, select, textarea, label, [role=button], [contenteditable=true]'

/** Up and down lead from a field to the same field of the next element, as on a sheet of sums. */
const llevaPorLaColumna = (tecla: string, campo: HTMLElement) =>
  (tecla === 'ArrowDown' || tecla === 'ArrowUp') &&
  (campo.tagName === 'BUTTON' || (campo.tagName === 'INPUT' && campo.role !== 'combobox'))

/** What keys, clicks and the focus do in a list. */
export function useMandos<T>(
  { elementos, alAbrir, alPulsarEnter = alAbrir, alMarcar, tabla }: PropsMotor<T>,
  {
    indice,
    irA,
    destino,
    poner,
  }: Pick<ReturnType<typeof useRecorrido<T>>, 'indice' | 'irA' | 'destino' | 'poner'>,
) {
  const antes = useRef<HTMLDivElement>(null)
  const despues = useRef<HTMLDivElement>(null)
  const saliendo = useRef(false)

  const teclear = (evento: KeyboardEvent<HTMLDivElement>) => {
    const { key: tecla, target } = evento
    const elemento = (target as Element).closest<HTMLElement>('[data-indice]')
    if (!elemento || evento.defaultPrevented || evento.ctrlKey || evento.altKey || evento.metaKey) return
    const enElemento = target === elemento
    const controles = tabulables(elemento)

    if (tecla === 'Tab') {
      // One stop: from its first or last control the browser goes on outside of the list.
      const alBorde = evento.shiftKey ? enElemento : target === (controles.at(-1) ?? elemento)
      if (!alBorde) return
      saliendo.current = true
      ;(evento.shiftKey ? antes : despues).current?.focus({ preventScroll: true })
      saliendo.current = false
      return
    }
    if (!enElemento && !llevaPorLaColumna(tecla, target as HTMLElement)) return
    if (enElemento && (tecla === 'Enter' || tecla === ' ')) {
      const dato = elementos[indice]
      if (dato === undefined) return
      const hacer = tecla === 'Enter' ? alPulsarEnter : alAbrir
      if (alMarcar && (tecla === ' ' || !hacer)) alMarcar(dato, evento.shiftKey)
      else if (hacer) void intentar(hacer, dato)
      else return
      evento.preventDefault()
      return
    }
    if (tabla && enElemento && indice === 0 && tecla === 'ArrowUp') {
      evento.preventDefault()
      return tabla.alSubir()
    }
    const nuevo = destino(tecla)
    if (nuevo === undefined) return
    evento.preventDefault()
    irA(nuevo, enElemento ? -1 : controles.indexOf(target as HTMLElement))
  }

  /** Nothing where it was one of its controls. */
  const tocado = (blanco: Element): T | undefined => {
    const elemento = blanco.closest<HTMLElement>('[data-indice]')
    const control = blanco.closest(INTERACTIVOS)
    return elemento && !(control && elemento.contains(control))
      ? elementos[Number(elemento.dataset.indice)]
      : undefined
  }

  const pulsar = (evento: MouseEvent<HTMLDivElement>) => {
    const blanco = evento.target as Element
    const dato = tocado(blanco)
    if (!dato) return
    const marca = !alAbrir || evento.shiftKey || evento.ctrlKey || blanco.closest('[data-marcar]')
    if (alMarcar && marca) return alMarcar(dato, evento.shiftKey)
    // Whoever marks a text with the mouse wants the text.
    if (String(getSelection()) === '') void intentar(alAbrir, dato)
  }

  /** A finger that rests on an element marks it, where that can be done. */
  const mantener = (evento: MouseEvent<HTMLDivElement>) => {
    const dato = alMarcar && conDedo() && !evento.defaultPrevented && tocado(evento.target as Element)
    if (!dato) return
    evento.preventDefault()
    getSelection()?.removeAllRanges()
    alMarcar(dato, false)
  }

  const enfocado = (evento: FocusEvent<HTMLDivElement>) => {
    const elemento = (evento.target as Element).closest<HTMLElement>('[data-indice]')
    const nuevo = Number(elemento?.dataset.indice ?? -1)
    if (nuevo !== indice) poner(nuevo)
  }

  /** From outside, by Tab: to where one was. */
  const entrar = () => {
    if (!saliendo.current && elementos.length > 0) irA(Math.max(indice, 0))
  }

  return {
    antes,
    despues,
    entrar,
    deMarco: { onKeyDown: teclear, onClick: pulsar, onContextMenu: mantener, onFocus: enfocado },
  }
}
