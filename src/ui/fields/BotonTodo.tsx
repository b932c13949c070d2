import { useRef } from 'react'
import { conDedo } from '../pantalla'
import { Boton } from './Boton'

/** At the end of a field for money: all that there is. The cursor is in the field again, and Enter goes on from there. */
export function BotonTodo({ alPresionar }: { alPresionar: () => unknown }) {
  const marco = useRef<HTMLSpanElement>(null)
  const llenar = () => {
    alPresionar()
    if (!conDedo()) marco.current?.closest('.caja-campo')?.querySelector('input')?.focus()
  }
  return (
    <span ref={marco}>
      <Boton variante="texto" etiqueta="Todo" alPresionar={llenar} />
    </span>
  )
}
