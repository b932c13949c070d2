import { useEffect, useRef } from 'react'
import { conDedo } from '#ui/pantalla'

/** For the field with its name: a new document begins there, not with the search for its lines. */
export function useNombrePrimero(nuevo: boolean) {
  const nombre = useRef<HTMLInputElement>(null)
  useEffect(() => {
    if (nuevo && !conDedo()) nombre.current?.select()
  }, [nuevo])
  return nombre
}
