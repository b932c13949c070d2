import type { TipoControl } from '#nav/keyboard/marcas'
import { parteQueSeVe, type Recuadro } from './parteQueSeVe'

/** A control in view that a key can press. */
export interface ObjetivoTeclado {
  tipo: TipoControl
  etiqueta: string
  icono: string | undefined
  /** The part of it that shows. */
  rect: Recuadro
  accion: () => void
}

const MINIMO = 16

const centro = ({ left, top, right, bottom }: Recuadro) => [(left + right) / 2, (top + bottom) / 2] as const
const contiene = (r: Recuadro, [x, y]: readonly [number, number]) =>
  x >= r.left && x <= r.right && y >= r.top && y <= r.bottom

const PESOS: Record<TipoControl, number> = {
  campoTexto: 6,
  buscador: 6,
  fab: 5,
  botonPrimario: 5,
  boton: 4,
  desplegable: 4,
  botonIcono: 3,
  interruptor: 2,
  casilla: 2,
  tarjeta: 1,
}

type Lugar = Pick<ObjetivoTeclado, 'tipo' | 'rect'>

/** Whether two letters would stand for what looks like one control. */
function seSolapan(a: Lugar, b: Lugar): boolean {
  const [centroA, centroB] = [centro(a.rect), centro(b.rect)]
  if (Math.hypot(centroA[0] - centroB[0], centroA[1] - centroB[1]) < 16) return true
  return (
    (a.tipo === 'tarjeta' || b.tipo === 'tarjeta') &&
    Math.hypot(a.rect.left - b.rect.left, a.rect.top - b.rect.top) < 14 &&
    (contiene(a.rect, centroB) || contiene(b.rect, centroA))
  )
}

/** One for each control, the more telling one, in reading order: line by line, each from the left. */
export function ordenarObjetivos<T extends Lugar>(todos: readonly T[]): T[] {
  const unicos: T[] = []
  for (const objetivo of todos) {
    const lugar = unicos.findIndex(otro => seSolapan(otro, objetivo))
    if (lugar < 0) unicos.push(objetivo)
    else if (PESOS[objetivo.tipo] > PESOS[unicos[lugar]!.tipo]) unicos[lugar] = objetivo
  }
  let renglon = 0
  let altura = Number.NEGATIVE_INFINITY
  return unicos
    .sort((a, b) => a.rect.top - b.rect.top)
    .map(objetivo => {
      if (objetivo.rect.top - altura > 16) {
        renglon++
        altura = objetivo.rect.top
      }
      return { objetivo, renglon }
    })
    .sort((a, b) => a.renglon - b.renglon || a.objetivo.rect.left - b.objetivo.rect.left)
    .map(({ objetivo }) => objetivo)
}

const CONTROLES = '[data-control]:not(:disabled, [aria-disabled=true])'
/** Plain buttons, and those of libraries. What Tab passes over has a way of its own. */
const SIN_MARCA = 'button:not([data-control], [tabindex="-1"], :disabled, [aria-disabled=true])'
/** Of an open menu or list of choices. */
const OPCIONES = ':is([role=menuitem], [role=option]):not([data-control], [aria-disabled=true])'

/** What a control says of itself; else what one reads or hears of it. Only its letter presses such a one, and no quick action. */
function queEs(elemento: HTMLElement): Pick<ObjetivoTeclado, 'tipo' | 'etiqueta' | 'icono'> {
  const { control, etiqueta = '', iconoControl: icono } = elemento.dataset
  if (control) return { tipo: control as TipoControl, etiqueta, icono }
  const nombre = elemento.getAttribute('aria-label') ?? elemento.textContent
  return { tipo: 'tarjeta', etiqueta: nombre.trim() || elemento.title, icono }
}

function esSoloParaLeer(elemento: HTMLElement): boolean {
  const campo = elemento as HTMLInputElement
  return campo.readOnly === true && !campo.hasAttribute('aria-haspopup')
}

/** A small row with controls of its own: they get the letters. */
const cedeSusLetras = (elemento: Element, { left, top, right, bottom }: Recuadro) =>
  bottom - top <= 64 &&
  right - left <= 300 &&
  elemento.querySelectorAll(`${CONTROLES}:not([data-control=tarjeta])`).length >= 2

function activar(elemento: HTMLElement): void {
  const esCampo = /^(campoTexto|buscador)$/.test(elemento.dataset.control ?? '')
  // The field that had the cursor goes with its tab: from the new one Tab leads into what that shows.
  if (esCampo || elemento.getAttribute('role') === 'tab') elemento.focus()
  if (!esCampo) elemento.click()
  else if (elemento instanceof HTMLInputElement) elemento.select()
}

/**
 * What can be pressed in these parts of the page, by the marks that controls carry. What is out of view,
 * covered or switched off isn't there for the keyboard either.
 */
export function recolectarObjetivos(raices: readonly Element[]): ObjetivoTeclado[] {
  const recortes = new Map<Element, Recuadro>()
  const leer = (elemento: HTMLElement): ObjetivoTeclado | undefined => {
    const que = queEs(elemento)
    // The photo in a row leaves the letter to the row.
    if (!elemento.dataset.control && elemento.closest('[data-control=tarjeta]')) return
    // What one sees of a switch, a box or a choice is drawn around the control.
    const dibujado = elemento.matches('input:is([type=checkbox], [type=radio])')
    const cuerpo = dibujado ? elemento.parentElement! : elemento
    if (
      esSoloParaLeer(elemento) ||
      !cuerpo.checkVisibility({ opacityProperty: true, visibilityProperty: true })
    )
      return
    const rect = parteQueSeVe(cuerpo, recortes)
    if (rect.right - rect.left < MINIMO || rect.bottom - rect.top < MINIMO) return
    if (!cuerpo.contains(document.elementFromPoint(...centro(rect)))) return
    if (que.tipo === 'tarjeta' && cedeSusLetras(elemento, rect)) return
    return { ...que, rect, accion: () => activar(elemento) }
  }

  const controles = raices.flatMap(raiz => [
    ...raiz.querySelectorAll<HTMLElement>(`${CONTROLES}, ${SIN_MARCA}, ${OPCIONES}`),
  ])
  return ordenarObjetivos(controles.flatMap(control => leer(control) ?? []))
}
