import { makeAutoObservable, observableRef, observableShallow } from 'mobx'
import type { Entrada } from '#nav/routes/Entrada'
import { navegador } from '#nav/routes/navegador'
import { ventanaTapada } from '#platform/host/avisoConexion'
import {
  BUSCADOR_DE_LINEAS,
  CODIGO_DE_BARRAS,
  CODIGO_MINIMO,
  CONOCIDO_MINIMO,
  escribiendoEn,
  esDelControl,
  esFuncion,
  LARGO_TELEFONO,
  RECIBE_CODIGOS,
  SOLO_NUMERO,
  TELEFONO,
} from './controlConFoco'
import { Rafaga } from './Rafaga'
import { retener } from './retenerTeclas'

export interface AtajoTeclado {
  /** As the keyboard event names it: "F2", "Enter", "Escape", "ArrowLeft", "1", "k". */
  tecla: string
  ctrl?: boolean
  shift?: boolean
  alt?: boolean
  accion: () => unknown
  /** What the key does, for the command bar and the guide. */
  etiqueta: string
  /** False: works, but isn't shown in the command bar. A text is what it is called there, in fewer letters. */
  enBarra?: boolean | string
  /** Also while the user types in a field. Unless told otherwise function keys do, the others don't. */
  alEscribir?: boolean
}

/**
 * A question that a key answers only once somebody can have read it: `siempre` where it comes by itself, and what is typed was
 * meant for something else; `trasEnter` where one more Enter belongs to the one that has led to it.
 */
export type PorLeer = 'siempre' | 'trasEnter'

export interface AmbitoTeclado {
  id: string
  /** Of its section in the guide. */
  titulo: string
  /** 10 pages; 20 to 22 modal pages; 25 confirmations; 30 notices, guide, palette. */
  prioridad: number
  atajos: readonly AtajoTeclado[]
  ocultaBarra: boolean
  /** Keys that, pressed alone, always go to the focused control. */
  teclasLibres: readonly string[]
  /** Takes the codes that a scanner types, whatever has the cursor. */
  alEscanear?: (codigo: string) => unknown
  porLeer?: PorLeer
  /** The page or dialog that it belongs to; without one it is always in front. */
  entrada?: Entrada
}

/** What other layers lend to the keyboard; each is installed by its owner. */
export interface GanchosTeclado {
  /** Whether the sales shell is there to receive its keys. */
  hayShell?: () => boolean
  irAPestana?: (indice: number) => void
  abrirPendientes?: () => void
  volverAlShell?: () => void
  abrirGuia?: () => void
  abrirIrA?: () => void
  /** F8, the letter hints. */
  alternarPistas?: () => void
  /** Takes every key while the letter hints are shown; answers whether they are. */
  teclaEnPistas?: (evento: KeyboardEvent) => boolean
  cerrarPistas?: () => void
  /** Whether a product has this code. */
  conoceCodigo?: (codigo: string) => boolean
  /** A scanned code that nothing in front wants. */
  codigoSuelto?: (codigo: string) => void
  /** A scanned code has been taken. */
  codigoTomado?: () => void
  /** Each presses at most one visible control and answers whether it did. */
  buscar?: () => boolean
  nuevo?: () => boolean
  refrescar?: () => boolean
  guardar?: () => boolean
  /** An action failed, and nobody has told the user. */
  alFallar?: (error: unknown) => void
  /** Ends what lies over the page and was not asked for, before Escape leaves the page. */
  quitarDeEncima?: () => void
  /** Leaves the session; false when nobody is in. */
  bloquear?: () => boolean
}

type NombreGancho = keyof GanchosTeclado

interface Escape {
  ms: number
  de?: Entrada
}

/** Page scopes rest while a dialog, a sheet or a menu is open. */
const PRIORIDAD_EMERGENTE = 20
const misma = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()

/** "" alone, "C" Ctrl, "S" Shift, "A" Alt, and their sums in this order. */
const modificadores = (e: { ctrl?: boolean; shift?: boolean; alt?: boolean }) =>
  `${e.ctrl ? 'C' : ''}${e.shift ? 'S' : ''}${e.alt ? 'A' : ''}`

/** Quick actions on what is visible, tried when no scope and no global key took the press. */
const ACCIONES: Record<string, NombreGancho> = {
  F3: 'buscar',
  'C+f': 'buscar',
  F4: 'nuevo',
  'C+n': 'nuevo',
  F5: 'refrescar',
  F2: 'guardar',
  'C+s': 'guardar',
}
/**
 * What the browser would do with these loses work or takes the cursor out of the page, so they never reach it. Some
 * scanners end a code with Ctrl+J.
 */
const DEL_NAVEGADOR = 'F1 F3 F5 F6 F7 F10 F12 C+f C+j C+k C+n C+s C+/'.split(' ')

/** A hand that presses a key twice without looking. */
const MS_DOS_VECES = 500
/** Sooner nobody has read a question. */
const MS_PARA_LEER = 500

/** Decides who gets a key before the focused control does. */
export class ControladorTeclado {
  /** Off: no key is taken and no hint is printed. */
  habilitado = true
  /** A phone has none until somebody presses a key that its screen hasn't got. */
  hayTeclado = typeof matchMedia === 'undefined' || matchMedia('(any-pointer: fine)').matches
  readonly ganchos: GanchosTeclado = {}
  readonly rafaga = new Rafaga(codigo => this.ganchos.conoceCodigo?.(codigo) === true)
  private ambitos: AmbitoTeclado[] = []
  /** The last function key that was taken: by whom, when, and what was open then. */
  #ultima?: { tecla: string; de?: Entrada; ms: number; pila: readonly Entrada[] }
  /** Since when each page and dialog has been there to be read. */
  readonly #vistas = new WeakMap<Entrada, number>()
  /** From when on an answer to each question counts. */
  readonly #leidas = new WeakMap<Entrada, number>()
  /** The key pressed last; none where it was a finger or the mouse. */
  #anterior = ''
  /** The last Escape that did something, and what was in front of it. */
  #escape?: Escape

  constructor() {
    makeAutoObservable<this, 'ambitos'>(
      this,
      { ganchos: observableRef, rafaga: false, ambitos: observableShallow },
      { autoBind: true },
    )
  }

  /** The scopes in front, highest first; equal ones in the order in which they came. */
  get ambitosOrdenados(): readonly AmbitoTeclado[] {
    return this.ambitos.filter(this.estaEnFrente).sort((a, b) => b.prioridad - a.prioridad)
  }

  /** Those of them that take keys now. */
  get ambitosVigentes(): readonly AmbitoTeclado[] {
    return this.hayEmergente
      ? this.ambitosOrdenados.filter(
          ({ prioridad, entrada }) =>
            prioridad >= PRIORIDAD_EMERGENTE && (!entrada || entrada === navegador.tope),
        )
      : this.ambitosOrdenados
  }

  /** Whether a dialog or sheet lies over the page. A full-screen modal counts as a page. */
  get hayEmergente(): boolean {
    return navegador.tope?.tipo === 'dialogo' || navegador.tope?.tipo === 'hoja'
  }

  poner(ambito: AmbitoTeclado) {
    const { entrada, porLeer } = ambito
    if (entrada && !this.#vistas.has(entrada)) this.#vistas.set(entrada, performance.now())
    if (entrada && porLeer && !this.#leidas.has(entrada)) {
      const deprisa = porLeer === 'siempre' || this.#anterior === 'Enter'
      this.#leidas.set(entrada, deprisa ? performance.now() + MS_PARA_LEER : 0)
    }
    const lugar = this.ambitos.findIndex(otro => otro.id === ambito.id)
    if (lugar < 0) this.ambitos.push(ambito)
    else this.ambitos[lugar] = ambito
  }

  quitar(id: string) {
    this.ambitos = this.ambitos.filter(ambito => ambito.id !== id)
  }

  private estaEnFrente({ entrada }: AmbitoTeclado): boolean {
    if (!entrada || entrada === navegador.tope) return true
    const esPagina = ({ tipo }: Entrada) => tipo === 'pagina' || tipo === 'modal'
    return esPagina(entrada) && navegador.pila.findLast(esPagina) === entrada
  }

  /** True when the press was used up here. */
  manejarTecla(evento: KeyboardEvent): boolean {
    const { key: tecla, ctrlKey: ctrl, altKey: alt, shiftKey: shift } = evento
    this.#anterior = tecla
    if (evento.isComposing) return false
    if (!this.habilitado) return this.sinLeer(evento)
    if (!this.hayTeclado && /^(F\d|Escape|Tab|Control|Alt|Arrow)/.test(tecla)) this.hayTeclado = true
    const foco = evento.target instanceof Element ? evento.target : null
    const escribiendo = escribiendoEn(foco)
    const esperaCodigo =
      foco?.matches(SOLO_NUMERO) || this.ambitosVigentes.some(({ alEscanear }) => alEscanear)
    if (esperaCodigo && this.esDeArticulo(this.rafaga.hastaTab(evento))) {
      const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
      // A scanner is known by its pace.
      Object.defineProperty(enter, 'timeStamp', { value: evento.timeStamp })
      ;(foco ?? document.body).dispatchEvent(enter)
      return true
    }
    const primerEscape = tecla === 'Escape' && !evento.repeat ? this.anotarEscape(evento) : undefined
    const deLector = this.rafaga.sigue(evento)
    if (deLector) {
      const tomadas = this.rafaga.devolver()
      this.ganchos.cerrarPistas?.()
      if (tomadas && escribiendo) document.execCommand('insertText', false, tomadas)
    }
    if (this.entregarCodigo(foco, escribiendo)) return true
    // A scanner aimed at nothing must press nothing either.
    if (deLector && !escribiendo) return tecla === 'Enter' || tecla === ' '
    if (this.ganchos.teclaEnPistas?.(evento) || this.sinLeer(evento)) return true
    if (evento.metaKey || (ctrl && alt)) return false

    const mods = modificadores({ ctrl, shift, alt })
    if (mods === '' && esDelControl(foco, tecla)) {
      // A key held down presses no button twice; a text of several lines takes as many as it gets.
      return evento.repeat && tecla === 'Enter' && !escribiendoEn(foco)
    }
    // Held down, the keys that finish something would also finish what opens next.
    const sostenida = evento.repeat && (tecla === 'Enter' || tecla === 'Escape' || esFuncion(tecla))

    for (const ambito of this.ambitosVigentes) {
      if (!this.hayEmergente && mods === '' && ambito.teclasLibres.some(libre => misma(libre, tecla)))
        return false
      const atajo = ambito.atajos.find(
        uno =>
          misma(uno.tecla, tecla) &&
          modificadores(uno) === mods &&
          (!escribiendo || (uno.alEscribir ?? esFuncion(uno.tecla))),
      )
      if (!atajo) continue
      if (mods === '' && tecla.length === 1) this.rafaga.tomar(tecla, atajo.accion)
      else if (!sostenida && !this.esLaMisma(evento, ambito)) atajo.accion()
      return true
    }
    if (sostenida) return true
    if (this.teclaGlobal(tecla, mods) || this.accionRapida(tecla, mods)) return true
    return this.atras(tecla, mods, foco, primerEscape)
  }

  /**
   * Pressed twice: the first one closed what it was meant for, and the second would finish what lay below; or it opened a
   * question, and the second would answer what nobody has read.
   */
  private esLaMisma({ key: tecla, timeStamp: ms }: KeyboardEvent, { entrada: de }: AmbitoTeclado): boolean {
    if (!esFuncion(tecla)) return false
    const ultima = this.#ultima
    if (ultima?.de && de && ultima.tecla === tecla) {
      const seguidas = ms - ultima.ms < MS_DOS_VECES
      const sigueAbierta = navegador.pila.includes(ultima.de)
      const estaba = ultima.pila.includes(de)
      if (!sigueAbierta && estaba && seguidas) return true
      if (sigueAbierta && !estaba && (seguidas || ms < (this.#vistas.get(de) ?? 0))) return true
    }
    this.#ultima = { tecla, de, ms, pila: [...navegador.pila] }
    return false
  }

  /** A finger or the mouse has pressed something: what opens now follows no key. */
  alTocar() {
    this.#anterior = ''
  }

  /** An answer to what nobody can have read yet. Whoever types a word hasn't looked up: the Enter behind it was meant for that. */
  private sinLeer({ key: tecla, timeStamp: ms, ctrlKey, altKey }: KeyboardEvent): boolean {
    const { tope } = navegador
    const desde = tope && this.#leidas.get(tope)
    const letra = /^\S$/u.test(tecla) && !ctrlKey && !altKey
    if (!desde || !(letra || /^(Enter|F2| )$/.test(tecla))) return false
    // A key of its own, pressed again because nothing happened, is no word.
    const esSuya = this.ambitosVigentes.some(
      ({ entrada, atajos }) => entrada === tope && atajos.some(atajo => misma(atajo.tecla, tecla)),
    )
    if (letra && !esSuya) this.#leidas.set(tope, Math.max(desde, ms + 2 * MS_PARA_LEER))
    return ms < desde
  }

  /** The shop's own labels carry letters too: those are known by the product that they name. */
  private esDeArticulo(codigo: string): boolean {
    const conocido = () => codigo.length >= CONOCIDO_MINIMO && this.ganchos.conoceCodigo?.(codigo)
    return CODIGO_DE_BARRAS.test(codigo) || Boolean(conocido())
  }

  /**
   * A scanned code goes to whoever sells or keeps codes, and never into an amount or a name. False when it is for the
   * field that has the cursor.
   */
  private entregarCodigo(foco: Element | null, escribiendo: boolean): boolean {
    const { codigo } = this.rafaga
    const lector = this.ambitosOrdenados.find(({ alEscanear }) => alEscanear)
    const enFrente = lector && this.ambitosVigentes.includes(lector)
    if (escribiendo) {
      // Where lines are added one after the other, a scanned one needs no choosing among what a search finds. The
      // search of a dialog over them looks for something else.
      const porLineas = enFrente && foco!.matches(BUSCADOR_DE_LINEAS)
      const esSuyo =
        foco!.matches(RECIBE_CODIGOS) || (foco!.matches(TELEFONO) && codigo.length <= LARGO_TELEFONO)
      const ajeno = !esSuyo && (lector || foco!.matches(SOLO_NUMERO))
      // Letters are no amount: an unknown code of the shop's own is named as any other.
      const noEsCifra = lector && foco!.matches(SOLO_NUMERO) && /[a-z]/i.test(codigo)
      const esCodigo =
        porLineas || noEsCifra ? codigo.length >= CODIGO_MINIMO : ajeno && this.esDeArticulo(codigo)
      if (!esCodigo) return false
    } else if (codigo.length < CODIGO_MINIMO && !this.esDeArticulo(codigo)) return false
    this.rafaga.quitarDeCampos()
    // Its first digit may have opened a list of choices, which may not have the cursor yet.
    document
      .querySelector('.MuiPopover-root input')
      ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    if (enFrente) {
      this.ganchos.codigoTomado?.()
      lector.alEscanear!(codigo)
    } else this.ganchos.codigoSuelto?.(codigo)
    return true
  }

  private teclaGlobal(tecla: string, mods: string): boolean {
    const { ganchos } = this
    const usar = (accion: (() => void) | undefined) => {
      accion?.()
      return true
    }
    if (tecla === 'F8' && mods === '') return usar(ganchos.alternarPistas)
    // On many keyboards "/" itself needs Shift.
    if ((tecla === 'F1' && (mods === '' || mods === 'S')) || (tecla === '/' && /^CS?$/.test(mods)))
      return usar(ganchos.abrirGuia)
    if (misma(tecla, 'l') && mods === 'CS') return Boolean(ganchos.bloquear?.())
    if (!ganchos.hayShell?.()) return false
    // Over an open question they would only cover it. Another tab may be needed: what is half done waits there.
    const sinPregunta = (accion?: () => void) => usar(this.hayEmergente ? undefined : accion)
    if ((tecla === 'F9' && mods === '') || (misma(tecla, 'k') && mods === 'C'))
      return sinPregunta(ganchos.abrirIrA)
    if (tecla === 'F12' && mods === '') return sinPregunta(ganchos.abrirPendientes)
    if (mods === 'C' && /^[1-4]$/.test(tecla))
      return usar(() => navegador.retenido || ganchos.irAPestana?.(Number(tecla) - 1))
    return false
  }

  private accionRapida(tecla: string, mods: string): boolean {
    const accion = ACCIONES[mods ? `${mods}+${tecla.toLowerCase()}` : tecla]
    return accion ? Boolean((this.ganchos[accion] as (() => boolean) | undefined)?.()) : false
  }

  /**
   * Escape pressed twice: the first one closed a question, and the second would leave the page below; or it brought somebody back
   * to the till, and the second would leave that. Then the answer is the first one. Whoever goes from page to page is let go on.
   */
  private anotarEscape({ timeStamp: ms }: KeyboardEvent): Escape | undefined {
    const { pila, tope, shell } = navegador
    const antes = this.#escape
    this.#escape = { ms, de: tope }
    if (!antes || ms - antes.ms >= MS_DOS_VECES) return undefined
    const { de } = antes
    const cerro = de && !de.esPagina && !pila.includes(de)
    return cerro || tope === shell ? antes : undefined
  }

  private atras(tecla: string, mods: string, foco: Element | null, primerEscape?: Escape): boolean {
    // The first Escape empties the search field, the second one leaves.
    const enBuscador = foco instanceof HTMLInputElement && foco.dataset.control === 'buscador' && foco.value
    if (tecla === 'Escape' && enBuscador) return false
    const pide =
      (tecla === 'Escape' && mods === '' && !this.hayEmergente) || (tecla === 'ArrowLeft' && mods === 'A')
    if (!pide) return false
    if (primerEscape) {
      // This one did nothing.
      this.#escape = primerEscape
      return true
    }
    if (tecla === 'Escape' && this.ganchos.quitarDeEncima) {
      this.ganchos.quitarDeEncima()
      return true
    }
    if (navegador.retroceder()) return true
    if (!this.ganchos.hayShell?.() || !this.ganchos.volverAlShell) return false
    this.ganchos.volverAlShell()
    return true
  }
}

function alTeclear(evento: KeyboardEvent) {
  const { key, ctrlKey } = evento
  // F2 would begin to charge under it.
  if (ventanaTapada()) {
    evento.stopImmediatePropagation()
    if (key === 'Escape') evento.preventDefault()
  } else if (retener(evento) || teclado.manejarTecla(evento)) {
    evento.preventDefault()
    evento.stopImmediatePropagation()
  } else if (DEL_NAVEGADOR.includes(ctrlKey ? `C+${key.toLowerCase()}` : key)) {
    evento.preventDefault()
  }
}

/** Alone, the first opens the browser's menu and the others its search, which would get the rest of a scanned code. */
function retenerSuelta(evento: KeyboardEvent) {
  const abreMenu = evento.type === 'keyup' && evento.key === 'Alt'
  if (abreMenu || (/^['/]$/.test(evento.key) && !escribiendoEn(evento.target as Element)))
    evento.preventDefault()
}

/** The keyboard of the whole program; it listens from its first use on. */
export const teclado = new ControladorTeclado()
if (typeof window !== 'undefined') {
  window.addEventListener('keydown', alTeclear, true)
  window.addEventListener('pointerdown', teclado.alTocar, true)
  for (const suceso of ['keypress', 'keyup'] as const) window.addEventListener(suceso, retenerSuelta, true)
}
