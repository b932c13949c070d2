import type { KeyboardEvent } from 'react'

/** What a list lets others do with it: the `ref` of `ListaVirtual` and `TablaVirtual`. */
export interface ManejoLista {
  /** Brings the element into view and makes it the current one; false when the list hasn't got it. */
  mostrar(clave: string | number): boolean
  /** Gives the list the keyboard. */
  enfocar(): void
  /** Shows which one Enter would take next; false where there is none. */
  senalar(): boolean
  /** For a key pressed elsewhere, as in a search field; true when the list used it. */
  tecla(evento: KeyboardEvent): boolean
}
