import { type ReactNode, useState } from 'react'
import { Boton } from '#ui/fields/Boton'

const DE_UNA_VEZ = 60

interface Ultimos<T> {
  vistos: readonly T[]
  /** How many stand before the first that is drawn. */
  antes: number
  /** Shows older ones; it stands at the old end of the list. */
  masAntiguos: ReactNode
}

/** A tape of years has thousands of lines, and only the newest are looked at: the others are drawn once somebody asks. */
export function useUltimos<T>(renglones: readonly T[], nuevos: 'al final' | 'al principio'): Ultimos<T> {
  const [cuantos, setCuantos] = useState(DE_UNA_VEZ)
  const faltan = Math.max(0, renglones.length - cuantos)
  const alFinal = nuevos === 'al final'
  return {
    vistos: alFinal ? renglones.slice(faltan) : renglones.slice(0, cuantos),
    antes: alFinal ? faltan : 0,
    masAntiguos: faltan > 0 && (
      <Boton
        variante="texto"
        icono="history"
        etiqueta={`Ver anteriores (${faltan.toLocaleString('es-MX')})`}
        alPresionar={() => setCuantos(cuantos + 5 * DE_UNA_VEZ)}
      />
    ),
  }
}
