import type { RefObject } from 'react'
import { conDedo } from '../pantalla'
import type { ListaFiltrada } from './ListaFiltrada'
import type { ManejoLista } from './ManejoLista'

/** Among hundreds nobody finds what he has just made: it comes into view, and Enter takes it. */
export function mostrarNuevo(clave: string | number, manejo: RefObject<ManejoLista | null>) {
  // Once its row is drawn.
  requestAnimationFrame(() => {
    const { current: lista } = manejo
    if (!lista?.mostrar(clave) || conDedo()) return
    lista.senalar()
    // Else the keys would go on from the row where they were before.
    if (document.activeElement?.closest('[data-indice]')) lista.enfocar()
  })
}

/** The same in a list that may be looking for something else. */
export function mostrarHecho<T extends object, O extends string>(
  hecho: T,
  lista: ListaFiltrada<T, O>,
  manejo: RefObject<ManejoLista | null>,
) {
  lista.descubrir(hecho)
  mostrarNuevo(lista.clave(hecho), manejo)
}
