import { reaction } from 'mobx'
import { requiereAsistenteInicial } from '#data/settings/requiereAsistenteInicial'
import { terminosVigentesAceptados } from '#data/settings/terminos'
import { abrirRuta, ejecutarTrasCuadro, navegador } from '#nav/routes/navegador'
import type { Soltar } from '#platform/Sistema'
import { siguePendiente } from '#shell/siguePendiente'

type Ventana = Pick<Window, 'history' | 'location' | 'addEventListener' | 'removeEventListener'> & {
  /** Older browsers have none. */
  navigation?: Pick<Navigation, 'entries' | 'currentEntry' | 'traverseTo'>
}

const leerNivel = (estado: unknown) => (estado as { nivel?: number } | null)?.nivel

/**
 * Lets the browser's Back be one step back. The browser's history holds one level for each entry of the stack; as
 * it moves only in its own time, it is brought into line one movement after the other.
 */
export function conectarHistorial(ventana: Ventana = window): Soltar {
  const { history, location, navigation } = ventana
  let nivel = leerNivel(history.state) ?? 0
  let viajando = false

  const viajar = (pasos: number) => {
    viajando = true
    // To a certain place, not so many steps: right after a reload the way back that the page before began may still go on.
    const destino = navigation?.entries()[Math.max(0, (navigation.currentEntry?.index ?? 0) + pasos)]
    if (!destino) return history.go(pasos)
    const { committed, finished } = navigation!.traverseTo(destino.key)
    // Another movement took its place, and is told like any other.
    for (const fin of [committed, finished]) fin?.catch(() => {})
  }
  // A first page with a step back of its own (tabs) needs a level for it.
  const nivelDebido = () => navegador.pila.length - (navegador.pila[0]?.alRegresar ? 0 : 1)

  const igualar = () => {
    const debido = nivelDebido()
    if (viajando || debido < 0) return
    const direccion = `#${navegador.rutaActual}`
    // A browser forgets the first of many levels: the oldest that is left takes the place of those, or Back would end there.
    if (nivel > debido && navigation?.currentEntry?.index === 0) {
      nivel = debido
      history.replaceState({ nivel }, '', direccion)
    }
    if (nivel > debido) return viajar(debido - nivel)
    if (nivel === debido && location.hash !== direccion) history.replaceState({ nivel }, '', direccion)
    // Enter in the address bar opens the same address once more: Firefox forgets then which level it was, and tells nobody.
    if (nivel < debido && leerNivel(history.state) === undefined)
      history.replaceState({ nivel }, '', location.hash)
    while (nivel < debido) history.pushState({ nivel: ++nivel }, '', direccion)
  }

  const alViajar = ({ state }: PopStateEvent) => {
    // No page but the program's own address with its key: it is about to load anew, and a step now would lead out of it.
    if (/^#[^/]/.test(location.hash)) return
    const anterior = nivel
    const llegada = leerNivel(state)
    if (llegada === undefined) {
      // The same address once more makes no new level.
      if (location.hash === `#${navegador.rutaActual}`)
        return history.replaceState({ nivel }, '', location.hash)
      // Typed into the address bar: the browser has made a level of its own.
      history.replaceState({ nivel: ++nivel }, '', location.hash)
      // On its first day a shop is asked about the terms: no address leads past that.
      if (requiereAsistenteInicial() && !terminosVigentesAceptados()) return igualar()
      if (siguePendiente()) return igualar()
      // Whoever leaves a question like this has answered no: below a page nobody could answer it any more.
      ejecutarTrasCuadro(() => navegador.pagina && navegador.retirarEncimaDe(navegador.pagina))
      void abrirRuta(location.hash.slice(1))
      return igualar()
    }
    nivel = llegada
    if (viajando) {
      viajando = false
      return igualar()
    }
    // Safari steps over a level that is made now, and out of the program: what stays open takes its old one again.
    viajando = true
    let queda = true
    for (let paso = anterior; paso > llegada && queda; paso--) queda = navegador.retroceder()
    viajando = false
    if (!queda) return history.back()
    // The page kept itself open: the level that Back just left is still there.
    if (anterior > nivel && nivelDebido() >= anterior) return viajar(anterior - nivel)
    igualar()
  }

  ventana.addEventListener('popstate', alViajar)
  const soltar = reaction(() => [nivelDebido(), navegador.rutaActual], igualar, { fireImmediately: true })
  return () => {
    soltar()
    ventana.removeEventListener('popstate', alViajar)
  }
}
