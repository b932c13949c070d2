import type { Formulario } from '#ui/forms/Formulario'
import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

/**
 * A new document is saved: the next one begins with what was scanned meanwhile, and with none of the lines that are in this one. `otros` is
 * what else it begins with, where that isn't the same.
 */
export function empezarOtro<R extends Renglon, D extends { lineas: readonly R[] }, G>(
  f: Formulario<D, G>,
  renglones: Renglones<R>,
  otros: Partial<D> = {},
): void {
  const siguientes = renglones.masQue(f.inicial.lineas)
  f.reiniciar({ ...f.datos, ...otros, lineas: [] })
  f.cambiar('lineas', siguientes)
}
