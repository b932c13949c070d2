import type { CSSProperties, ReactNode, Ref } from 'react'
import type { ManejoLista } from './ManejoLista'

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

export interface PropsMotor<T> extends PropsListaVirtual<T> {
  /** Blank on an element, and a click with Shift or Ctrl; where nothing opens, Enter and any click. */
  alMarcar?: (elemento: T, hasta: boolean) => void
  marcado?: (elemento: T) => boolean
  /** The elements are rows of a table: header and footer stay in view, and take this much room. */
  tabla?: {
    altoEncabezado: number
    altoPie: number
    columnas: number
    estilo?: CSSProperties
    /** Arrow up on the first row. */
    alSubir: () => void
  }
}
