/**
 * Tooltips. One balloon serves the whole page, so that a list with hundreds of buttons pays nothing for theirs.
 * It is for the eye alone: whoever has a tooltip also has a name.
 */
const ESPERA_MS = 450
const VIGILA_MS = 300
const MARGEN = 6

let globo: HTMLElement | undefined
let ancla: Element | undefined
let reloj: ReturnType<typeof setTimeout> | undefined
let ocultadoMs = 0
/** Who has been pressed needs no more telling what it is, until the mouse has been elsewhere. */
let pulsada: Element | null = null
let ultimaTecla = ''

const estilo = `position:fixed;z-index:1600;max-width:280px;padding:5px 9px;border-radius:6px;background:#082545;
color:#fff;font:500 13px/1.35 Roboto,system-ui,sans-serif;pointer-events:none;white-space:pre-line;
box-shadow:0 2px 8px #0004`

function mostrar() {
  const texto = ancla?.getAttribute('data-pista')
  if (!ancla?.isConnected || !texto) return
  if (!globo) {
    globo = document.createElement('div')
    globo.style.cssText = estilo
    globo.ariaHidden = 'true'
  }
  globo.textContent = texto
  document.body.append(globo)
  const lugar = ancla.getBoundingClientRect()
  const { offsetWidth: ancho, offsetHeight: alto } = globo
  const izquierda = lugar.left + (lugar.width - ancho) / 2
  const cabeAbajo = lugar.bottom + MARGEN + alto < innerHeight
  globo.style.left = `${Math.max(MARGEN, Math.min(izquierda, innerWidth - ancho - MARGEN))}px`
  globo.style.top = `${cabeAbajo ? lugar.bottom + MARGEN : lugar.top - alto - MARGEN}px`
  reloj = setTimeout(vigilar, VIGILA_MS)
}

/** Its control may go while nothing moves. */
function vigilar() {
  if (ancla?.isConnected) reloj = setTimeout(vigilar, VIGILA_MS)
  else ocultar()
}

function ocultar() {
  clearTimeout(reloj)
  ancla = undefined
  if (!globo?.isConnected) return
  globo.remove()
  ocultadoMs = Date.now()
}

function seguir(evento: Event) {
  const nueva = evento.target instanceof Element ? evento.target.closest('[data-pista]') : null
  if (nueva === (ancla ?? null) || (nueva && nueva === pulsada)) return
  ocultar()
  pulsada = null
  // A dialog that closes gives the focus back: nobody went there.
  const llego =
    evento.type !== 'focusin' || (/^(Tab|Arrow)/.test(ultimaTecla) && nueva?.matches(':focus-visible'))
  if (!nueva || !llego) return
  ancla = nueva
  // Somebody who reads one tooltip after the other doesn't wait again.
  reloj = setTimeout(mostrar, Date.now() - ocultadoMs < 300 ? 50 : ESPERA_MS)
}

let instaladas = false

function pulsar({ target }: Event) {
  ocultar()
  pulsada = target instanceof Element ? target.closest('[data-pista]') : null
}

function teclear({ key }: KeyboardEvent) {
  ocultar()
  ultimaTecla = key
}

/** Spread onto an element, gives it a tooltip. */
export function pista(texto: string) {
  if (!instaladas && typeof document !== 'undefined') {
    instaladas = true
    document.addEventListener('pointerover', seguir)
    document.addEventListener('focusin', seguir)
    document.addEventListener('pointerdown', pulsar, true)
    document.addEventListener('keydown', teclear, true)
    document.addEventListener('scroll', ocultar, true)
  }
  return { 'data-pista': texto }
}
