// biome-ignore-all lint/a11y/useAriaPropsSupportedByRole: a table of divs, since only the rows in view exist
import { observer } from 'mobx-react-lite'
import { memo } from 'react'
import { marca } from '#nav/keyboard/marcas'
import type { PropsMotor } from './PropsLista'

interface PropsElemento<T> {
  id: string
  elemento: T
  indice: number
  /**
   * The only one that Tab reaches; the others have `tabIndex` -1 and get focus by code or a click.
   */
  actual: boolean
  /**
   * Makes it a row instead of a grid cell. Row numbers count from 1 and the first is left free, so
   * index 0 becomes row 2.
   */
  enTabla: boolean
  abre: boolean
  marcado?: boolean
  nombre: PropsMotor<T>['nombre']
  dibujar: PropsMotor<T>['dibujar']
}

function Elemento<T>({
  id,
  elemento,
  indice,
  actual,
  enTabla,
  abre,
  marcado,
  nombre,
  dibujar,
}: PropsElemento<T>) {
  const titulo = nombre(elemento)
  return (
    <div
      {...(abre ? marca('tarjeta', titulo) : {})}
      id={id}
      role={enTabla ? 'row' : 'gridcell'}
      aria-rowindex={enTabla ? indice + 2 : undefined}
      aria-label={titulo}
      aria-selected={marcado}
      tabIndex={actual ? 0 : -1}
      data-indice={indice}
      data-actual={actual || undefined}
      className={abre ? 'elemento abre' : 'elemento'}
    >
      {dibujar(elemento, actual, indice)}
    </div>
  )
}
/**
 * `memo` skips elements whose props are the same, so a `dibujar` made anew at each drawing would
 * undo it. `observer` still redraws one when an observable it read changes. The cast keeps `T`,
 * which the wrappers lose.
 */
export const ElementoLista = memo(observer(Elemento)) as typeof Elemento
