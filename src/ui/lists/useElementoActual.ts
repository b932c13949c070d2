import { useState } from 'react'

type ClaveElemento = string | number

/** The current element of a list is known by its key: it stays current when others come or go. */
export function useElementoActual<T>(elementos: readonly T[], clave: (elemento: T) => ClaveElemento) {
  const [actual, setActual] = useState({ indice: 0, clave: undefined as ClaveElemento | undefined })
  let indice = Math.min(actual.indice, elementos.length - 1)
  const enLugar = elementos[indice]
  if (actual.clave !== undefined && enLugar !== undefined && clave(enLugar) !== actual.clave) {
    const lugar = elementos.findIndex(elemento => clave(elemento) === actual.clave)
    if (lugar >= 0) indice = lugar
    // Gone for good: whoever is in its place is the current one now, and nobody searches again.
    setActual({ indice, clave: lugar >= 0 ? actual.clave : clave(enLugar) })
  }
  return {
    indice,
    /** Answers the element that is current from now on; nothing where there is none. */
    poner(nuevo: number): T | undefined {
      const elemento = elementos[nuevo]
      if (elemento !== undefined) setActual({ indice: nuevo, clave: clave(elemento) })
      return elemento
    },
    reiniciar: () => setActual({ indice: 0, clave: undefined }),
  }
}
