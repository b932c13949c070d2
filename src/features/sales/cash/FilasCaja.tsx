/*
 * Draws the rows of a list up to a limit, with a line for how many are left out (130 give 100 rows
 * and "y 30 más"), and the row that can be tapped.
 */
import ButtonBase from '@mui/material/ButtonBase'
import type { ReactNode } from 'react'
import { marca } from '#nav/keyboard/marcas'

/** Nobody reads further down; the sales history has them all. */
const VISIBLES = 100

interface PropsFilas<T> {
  todos: readonly T[]
  vacio: string
  /**
   * Its results become siblings, so each needs its own `key`.
   */
  dibujar: (uno: T) => ReactNode
}

export function FilasCaja<T>({ todos, vacio, dibujar }: PropsFilas<T>) {
  if (todos.length === 0) return <span>{vacio}</span>
  return (
    <div className="filas">
      {todos.slice(0, VISIBLES).map(dibujar)}
      {todos.length > VISIBLES && <span>… y {todos.length - VISIBLES} más, en el historial</span>}
    </div>
  )
}

export const Tocable = ({
  nombre,
  alTocar,
  children,
}: {
  nombre: string
  /**
   * What it returns is dropped, also a promise.
   */
  alTocar: () => unknown
  children: ReactNode
}) => (
  <ButtonBase className="fila" {...marca('tarjeta', nombre)} onClick={() => void alTocar()}>
    {children}
  </ButtonBase>
)
