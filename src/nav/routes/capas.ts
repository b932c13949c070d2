import { reaction } from 'mobx'
import type { Soltar } from '#platform/Sistema'
import type { Entrada } from './Entrada'
import { navegador } from './navegador'

/** Where an entry of the stack is drawn: its page, and apart from it what floats above (menus, dialogs). */
interface Capa {
  pagina?: HTMLElement
  flotante: HTMLElement
  /** Had the focus when something was opened above. */
  foco?: Element | null
}

const capas = new Map<Entrada, Capa>()

/** Only the top entry takes part; a page hides what lies under it once it is there itself. */
function acomodar() {
  const { pila, tope } = navegador
  for (const [entrada, { pagina, flotante }] of capas) {
    const lugar = pila.indexOf(entrada)
    const cubierta = lugar < 0 || pila.slice(lugar + 1).some(otra => otra.esPagina && capas.has(otra))
    for (const elemento of pagina ? [pagina, flotante] : [flotante]) {
      elemento.inert = entrada !== tope
      elemento.style.zIndex = String(elemento === pagina ? lugar : 1300 + lugar)
      elemento.style.visibility = cubierta ? 'hidden' : ''
      // Keeps size and scroll position of what is hidden, and spends nothing on it.
      elemento.style.setProperty('content-visibility', cubierta ? 'hidden' : 'visible')
    }
  }
}

function enfocar({ pagina, flotante, foco }: Capa) {
  if (foco instanceof HTMLElement && foco.isConnected) foco.focus({ preventScroll: true })
  else if (!pagina?.contains(document.activeElement) && !flotante.contains(document.activeElement))
    pagina?.focus({ preventScroll: true })
}

/** An entry has been drawn for the first time; gives what to do when it is gone. */
export function ponerCapa(entrada: Entrada, capa: Capa): Soltar {
  capas.set(entrada, capa)
  acomodar()
  if (entrada === navegador.tope) enfocar(capa)
  return () => {
    capas.delete(entrada)
  }
}

/** What the entry in front is drawn in. */
export function capaDeArriba(): HTMLElement[] {
  const { pagina, flotante } = (navegador.tope && capas.get(navegador.tope)) ?? {}
  return [pagina, flotante].filter(elemento => elemento !== undefined)
}

/**
 * Keeps the layers in step with the stack, at once and not with the next render: whoever waited for a dialog can
 * set the focus in the page below as soon as it has closed. Otherwise the focus returns to where it was.
 */
export function seguirPila(): Soltar {
  return reaction(
    () => ({ tope: navegador.tope, pila: [...navegador.pila] }),
    ({ tope }, antes) => {
      if (tope === antes.tope) return acomodar()
      const anterior = antes.tope && capas.get(antes.tope)
      if (anterior) anterior.foco = document.activeElement
      acomodar()
      const capa = tope && capas.get(tope)
      if (capa) enfocar(capa)
    },
  )
}
