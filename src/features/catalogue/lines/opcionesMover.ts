import type { Renglon } from './Renglon'
import type { Renglones } from './Renglones'

/** One place up or down: by finger and by keys too, where nothing can be dragged. */
export function opcionesMover<R extends Renglon>(renglones: Renglones<R>, { clave }: R) {
  const { todos } = renglones
  const lugar = todos.findIndex(otro => otro.clave === clave)
  const mover = (icono: string, etiqueta: string, vecino?: R) => ({
    icono,
    etiqueta,
    habilitado: vecino !== undefined,
    alPresionar: () => vecino && renglones.mover(clave, vecino.clave),
  })
  return [
    mover('arrow_upward', 'Subir', todos[lugar - 1]),
    mover('arrow_downward', 'Bajar', todos[lugar + 1]),
  ]
}
