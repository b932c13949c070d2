import type { ReactNode, Ref } from 'react'
import type { ManejoLista } from './ManejoLista'
import { MotorLista } from './MotorLista'

export interface PropsListaVirtual<T> {
  /** Its name for screen readers: "Clientes". */
  etiqueta: string
  elementos: readonly T[]
  clave: (elemento: T) => string | number
  /** Names one element, for screen readers and letter hints. */
  nombre: (elemento: T) => string
  /** Draws one element; `actual` is the one that the keyboard is on. */
  dibujar: (elemento: T, actual: boolean, indice: number) => ReactNode
  /** Height of one element. With `medir` it is a first guess, and each is as high as it likes. */
  alto: number
  medir?: boolean
  /** Several columns, as many as fit with this width. */
  anchoColumna?: number
  separacion?: number
  /** Click or Enter. Controls inside an element keep their own clicks. */
  alAbrir?: (elemento: T) => unknown
  /** Enter, where a click only chooses. */
  alPulsarEnter?: (elemento: T) => unknown
  /** The keyboard went to this one. */
  alRecorrer?: (elemento: T) => void
  /** A change of it, as of the search text, starts the list from its top again. */
  reiniciarCon?: unknown
  /** For a picker: shows from the start what Enter in the search field would choose. */
  guiada?: boolean
  /** Instead of an empty list. */
  vacio?: ReactNode
  /** These scroll along with the list. */
  encabezado?: ReactNode
  pie?: ReactNode
  /** Grows with its elements up to this height; without it the list fills the room it stands in. */
  altoMaximo?: number | string
  /** Near the end: time to fetch more. */
  alFinal?: () => void
  ref?: Ref<ManejoLista>
}

/** Cards or rows, however many: only those in view exist. */
export function ListaVirtual<T>({ separacion = 8, ...props }: PropsListaVirtual<T>) {
  return <MotorLista {...props} separacion={separacion} />
}
