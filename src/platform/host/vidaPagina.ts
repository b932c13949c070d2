import { Emisor } from '../Emisor'
import type { CicloVida, EstadoVida } from '../Sistema'

/** The life of the program as its window tells it. */
export function vidaPagina(): CicloVida {
  const actual = (): EstadoVida => {
    if (document.visibilityState !== 'visible') return 'paused'
    return document.hasFocus() ? 'resumed' : 'inactive'
  }
  const estado = new Emisor(actual())
  const mirar = () => estado.cambiar(actual())
  document.addEventListener('visibilitychange', mirar)
  window.addEventListener('focus', mirar)
  window.addEventListener('blur', mirar)
  window.addEventListener('pagehide', () => estado.cambiar('detached'))
  window.addEventListener('pageshow', mirar)
  return {
    get estado() {
      return estado.valor
    },
    alCambiar: estado.alCambiar,
  }
}
