import { _getGlobalState } from 'mobx'

const pendientes: (() => void)[] = []

function vaciar() {
  while (pendientes.length > 0) pendientes.shift()?.()
}

/**
 * Runs a step that changes what views show. Asked for while a view is being drawn it waits for the end of that
 * drawing; steps keep their order and none is ever dropped.
 */
export function trasDibujo(accion: () => void): void {
  if (_getGlobalState().trackingContext) {
    if (pendientes.length === 0) queueMicrotask(vaciar)
    pendientes.push(accion)
  } else {
    vaciar()
    accion()
  }
}
