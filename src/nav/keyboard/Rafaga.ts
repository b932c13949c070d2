import { esBarrasEntero } from './codigoBarras'
import { borrarDeTextoHtml, ponerTexto } from './controlConFoco'

/** No hand types two keys this close together; a scanner always does. */
const SEGUIDAS_MS = 30
/** A scanner may falter, by a wireless link or a busy machine, but not over a whole code. */
const PAUSA_MS = 100
const POR_TECLA_MS = 40
/** Over a code of eight letters and more nobody keeps up that pace, not even half as fast. */
const POR_TECLA_LARGO_MS = 60
/** So long it may falter once what came before was plainly its own. */
const TROPIEZO_MS = 700
/** A whole barcode may come slower still, into a machine that does other things: its last digit says that it is one. */
const POR_CIFRA_MS = 100
/** So many letters at that pace are no hand's. */
const PROPIO_MINIMO = 4
/** … and so many aren't even the end of a word, typed in haste. */
const BUSCADO_MINIMO = 6
const LARGOS_BARRAS = [14, 13, 12]

type Campo = HTMLInputElement | HTMLTextAreaElement

/** A digit, and what stood in its field before it. */
interface Cifra {
  readonly key: string
  readonly ms: number
  readonly campo?: Campo
  readonly previo: string
}

/**
 * Tells a scanner from a person. What a single letter or digit does as a command waits for this moment: if the next
 * one is there by then it was the beginning of a code, and nothing happens.
 */
export class Rafaga {
  /** The code that the last Enter ended; empty when a person typed. */
  codigo = ''
  /** The same where the scanner sends no Enter, and a hand has pressed it. */
  private escrito = ''
  /** What stood in the fields that its letters went to: on a slow machine the cursor moves on in the middle of one. */
  private previos = new Map<Campo, string>()
  /** The one whose whole text was marked before them: what is typed next was to take its place. */
  private marcado: Campo | undefined
  private cifras: Cifra[] = []
  private leido = ''
  /** The few letters before a pause: so early it can't be told yet whose it is. */
  private antes?: { leido: string; previos: Rafaga['previos'] }
  private desdeMs = 0
  /** How long it faltered within the code. */
  private perdidoMs = 0
  private ultimaMs = Number.NEGATIVE_INFINITY
  private letras = 0
  private tomadas = ''
  private accion: (() => unknown) | undefined
  private reloj: ReturnType<typeof setTimeout> | undefined

  /** `conoce`: whether the shop has a product of that code. */
  constructor(private readonly conoce: (codigo: string) => boolean = () => false) {}

  /** Notes a key; true when it belongs to a code that a scanner is typing. */
  sigue(evento: KeyboardEvent): boolean {
    const { key, timeStamp, repeat, ctrlKey, altKey, metaKey } = evento
    // Comes before every capital letter.
    if (key === 'Shift') return false
    this.leer(evento)
    const esLetra = key.length === 1 && !ctrlKey && !altKey && !metaKey
    if (repeat || (!esLetra && key !== 'Enter')) {
      this.cumplir()
      this.letras = 0
      return false
    }
    if (timeStamp - this.ultimaMs >= SEGUIDAS_MS) this.letras = 0
    this.ultimaMs = timeStamp
    if (esLetra) this.letras++
    else if (this.letras < 2) this.cumplir()
    return this.letras > 1
  }

  /** The code that this key ends where a scanner came from its maker with Tab behind it, and not with Enter. */
  hastaTab({ key, timeStamp, shiftKey }: KeyboardEvent): string {
    const acaba = key === 'Tab' && !shiftKey && timeStamp - this.ultimaMs < PAUSA_MS
    return acaba && this.deLector ? this.entero : ''
  }

  /**
   * What the text of a search field means, once Enter was pressed. A scanner writes behind whatever stands there: then the code alone
   * is meant, unless the text is one as it stands.
   */
  sinSobras(texto: string): string {
    const { escrito } = this
    if (escrito.length < BUSCADO_MINIMO || !texto.endsWith(escrito)) return texto
    const entero = (esBarrasEntero(texto) && !esBarrasEntero(escrito)) || this.conoce(texto)
    return entero ? texto : escrito
  }

  /**
   * With its first letters, where the scanner made a pause behind them: a barcode tells by itself whether it is whole, and the shop's
   * own codes are known. Of an unknown one they are all that its field has, and neither an amount nor "2*".
   */
  private get entero(): string {
    const { antes, leido } = this
    if (!antes) return leido
    const propio = leido.length >= PROPIO_MINIMO
    const esEntero = (codigo: string) => esBarrasEntero(codigo) || (propio && this.conoce(codigo))
    if (esEntero(leido)) return leido
    const junto = antes.leido + leido
    const empezoCampo = [...antes.previos.values()].join() === '' && antes.previos.size > 0
    return esEntero(junto) || (propio && empezoCampo && /^\p{L}+$/u.test(antes.leido)) ? junto : leido
  }

  /** Whether what was read so far came too fast for a hand. */
  private get deLector(): boolean {
    const porTecla = (this.ultimaMs - this.desdeMs - this.perdidoMs) / (this.leido.length - 1)
    return porTecla <= (this.leido.length >= 8 ? POR_TECLA_LARGO_MS : POR_TECLA_MS)
  }

  /** The first letter may have led from a list to its search, and stand there by now. */
  private antesDeLeer(valor: string): string {
    const { leido, previos } = this
    return leido && !previos.size && valor.toLowerCase().endsWith(leido.toLowerCase())
      ? valor.slice(0, -leido.length)
      : valor
  }

  private leer({ key, timeStamp, target, ctrlKey, altKey, metaKey }: KeyboardEvent) {
    this.codigo = ''
    this.escrito = key === 'Enter' && this.deLector ? this.entero : ''
    const pausa = timeStamp - this.ultimaMs
    if (pausa >= TROPIEZO_MS) this.cifras = []
    if (pausa >= PAUSA_MS) {
      const sigue = pausa < TROPIEZO_MS && this.leido.length >= PROPIO_MINIMO && this.deLector
      if (sigue) this.perdidoMs += pausa
      else {
        const pudoSer = pausa < TROPIEZO_MS && /^.{1,3}$/.test(this.leido)
        this.antes = pudoSer ? { leido: this.leido, previos: new Map(this.previos) } : undefined
        this.leido = ''
      }
    }
    // Ctrl+1 is no digit of the code behind it; both together are how some keyboards write an "@".
    if (key.length === 1 && !metaKey && ctrlKey === altKey) {
      if (!this.leido) {
        this.desdeMs = timeStamp
        this.perdidoMs = 0
        this.previos.clear()
        this.marcado = undefined
      }
      const escribe = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
      if (escribe && !this.previos.has(target)) {
        this.previos.set(target, this.antesDeLeer(target.value))
        if (target.selectionStart === 0 && target.selectionEnd === target.value.length) this.marcado = target
      }
      this.leido += key
      const previo = escribe ? target.value : ''
      this.cifras = /\d/.test(key)
        ? [
            ...this.cifras.slice(1 - LARGOS_BARRAS[0]!),
            { key, ms: timeStamp, previo, campo: escribe ? target : undefined },
          ]
        : []
      return
    }
    if (key === 'Enter' && this.deLector) {
      this.codigo = this.entero
      if (this.codigo !== this.leido)
        for (const [campo, previo] of this.antes!.previos) this.previos.set(campo, previo)
    } else if (key === 'Enter') this.leerBarras()
    this.escrito = this.codigo || this.escrito
    this.leido = ''
    this.antes = undefined
    this.cifras = []
  }

  /** The last digits are a whole barcode, and came faster than anybody types thirteen of them. */
  private leerBarras() {
    for (const largo of LARGOS_BARRAS) {
      const suyas = this.cifras.slice(-largo)
      const codigo = suyas.map(({ key }) => key).join('')
      if (codigo.length < largo || !esBarrasEntero(codigo)) continue
      const pasos = suyas.slice(1).map(({ ms }, i) => ms - suyas[i]!.ms)
      // It may have faltered once.
      const seguidas = pasos.reduce((suma, paso) => suma + paso, 0) - Math.max(...pasos)
      if (seguidas / (pasos.length - 1) > POR_CIFRA_MS) continue
      this.codigo = codigo
      this.previos.clear()
      for (const { campo, previo } of suyas)
        if (campo && !this.previos.has(campo)) this.previos.set(campo, previo)
      return
    }
  }

  /** The code was for somebody else: each field has again what it had. */
  quitarDeCampos() {
    for (const [campo, previo] of this.previos) {
      ponerTexto(campo, previo)
      // Once the page has drawn it: that puts the cursor behind it.
      if (campo === this.marcado) setTimeout(() => document.activeElement === campo && campo.select())
    }
    this.previos.clear()
    borrarDeTextoHtml(this.codigo)
  }

  /** Takes a key as a command, if no other follows at once. */
  tomar(tecla: string, accion?: () => unknown) {
    this.cumplir()
    this.tomadas = tecla
    this.accion = accion
    this.reloj = setTimeout(() => this.cumplir(), SEGUIDAS_MS)
  }

  /** It was no command; gives back the key that was taken. */
  devolver(): string {
    const { tomadas } = this
    this.accion = undefined
    this.cumplir()
    return tomadas
  }

  private cumplir() {
    const { accion } = this
    clearTimeout(this.reloj)
    this.accion = undefined
    this.tomadas = ''
    accion?.()
  }
}
