import { when } from 'mobx'
import { navegador } from '#nav/routes/navegador'

const retenidas: KeyboardEvent[] = []
let esperas = 0
let reteniendo = false
let soltando = false

/** Before anybody else sees a key: true while it is kept for what is coming. Those that come back pass. */
export function retener(evento: KeyboardEvent): boolean {
  const retenida = reteniendo && evento.isTrusted
  if (retenida && !evento.repeat) retenidas.push(evento)
  return retenida
}

/** What Tab does: the next control of this dialog or page has the cursor, or the one before. */
function pasarFoco(foco: Element, atras: boolean) {
  const marco = foco.closest('[role=dialog]') ?? document.body
  const controles = [
    ...marco.querySelectorAll<HTMLElement>('a[href], button, input, textarea, [tabindex]'),
  ].filter(uno => uno.tabIndex >= 0 && !uno.matches(':disabled') && uno.checkVisibility())
  const aqui = controles.indexOf(foco as HTMLElement)
  const siguiente = controles.at((aqui + (atras ? -1 : 1)) % controles.length)
  siguiente?.focus()
  if (siguiente instanceof HTMLInputElement) siguiente.select()
}

/** As if it were pressed now: first for whoever listens, then what a browser does with it. */
function repetir({ key, code, ctrlKey, altKey, metaKey, shiftKey, timeStamp }: KeyboardEvent) {
  const foco = document.activeElement ?? document.body
  const mods = { ctrlKey, altKey, metaKey, shiftKey }
  const copia = new KeyboardEvent('keydown', { key, code, ...mods, bubbles: true, cancelable: true })
  // A scanner is known by its pace.
  Object.defineProperty(copia, 'timeStamp', { value: timeStamp })
  if (!foco.dispatchEvent(copia) || ctrlKey || altKey || metaKey) return
  if ((key === 'Enter' || key === ' ') && foco.matches('button, a[href]')) (foco as HTMLElement).click()
  else if (key.length === 1) document.execCommand('insertText', false, key)
  else if (key === 'Tab') pasarFoco(foco, shiftKey)
  else if (key === 'Backspace') document.execCommand('delete')
}

/** What is drawn puts the cursor where it belongs. */
const trasCuadro = () => new Promise<void>(seguir => requestAnimationFrame(() => setTimeout(seguir)))

async function soltar() {
  await trasCuadro()
  if (soltando) return
  soltando = true
  let escrito = false
  while (esperas === 0 && retenidas.length > 0) {
    const evento = retenidas.shift()!
    // What was typed has to be drawn before a key like Enter can take what it found.
    if (escrito && evento.key.length > 1) await trasCuadro()
    escrito ||= evento.key.length === 1
    // Before anything was typed, Tab only looked for a place that wasn't there yet.
    if (evento.key === 'Tab' && !escrito) continue
    repetir(evento)
    // It may open the next view, for which the others are meant.
    if (evento.key.length > 1) await trasCuadro()
  }
  soltando = false
  reteniendo = esperas > 0
}

/**
 * Keeps what is typed until the function that it answers is called; then it reaches what has the cursor by then. A
 * fast hand and a scanner wait for no screen.
 */
export function retenerTeclas(): () => void {
  let espera = true
  esperas++
  reteniendo = true
  return () => {
    if (!espera) return
    espera = false
    esperas--
    void soltar()
  }
}

/** The same until this opens something, or has ended. */
export async function retenerHastaAbrir<T>(abrir: () => Promise<T>): Promise<T> {
  const { tope } = navegador
  const soltarTeclas = retenerTeclas()
  const olvidar = when(() => navegador.tope !== tope, soltarTeclas)
  try {
    return await abrir()
  } finally {
    olvidar()
    soltarTeclas()
  }
}

/** Opens what something is looked for in by the first letter of what is sought. */
export function abrirConLetra(letra: KeyboardEvent, abrir: () => Promise<unknown>): void {
  const enCamino = reteniendo
  retenidas.push(letra)
  if (!enCamino) void retenerHastaAbrir(abrir)
}
