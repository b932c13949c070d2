import { MotorLista } from './MotorLista'
import type { PropsListaVirtual } from './PropsLista'

/** Cards or rows, however many: only those in view exist. */
export function ListaVirtual<T>({ separacion = 8, ...props }: PropsListaVirtual<T>) {
  return <MotorLista {...props} separacion={separacion} />
}
