import { leerDinero } from '#ui/text/formato'

/** What a number looks like at the start of a text: "1,250.50", "12,5", "3", "12. renta". A comma before three digits groups thousands. */
const NUMERO = /^\d{1,3}(?:,\d{3})+(?!\d)(?:\.\d+)?|^\d+(?:[.,]\d+|[.,](?=\s|$))?/
/** All figures that stand together: with "1.250,50" nobody means 1.25 of something called ",50". */
const CIFRAS = /^\d[\d.,]*\d/
const LETRA = /^[A-Za-zÁÉÍÓÚÜÑáéíóúüñ_]/

/** "30 *2x1* Refresco", "30 *oferta Tanque": no factor follows that asterisk, so a name begins with it. */
const NOMBRE = /^\*+(?:[A-Za-zÁÉÍÓÚÜÑáéíóúüñ]|\d+x\d|(?=[^*]*[A-Za-z%])[^\s*](?:[^*]*[^\s*])?\*)/i
/** The same right behind the amount, where only what is closed is a name: "30*oferta* Tanque". */
const NOMBRE_PEGADO = /^\*(?:[A-Za-zÁÉÍÓÚÜÑáéíóúüñ]|\d+x\d)[^*]*\*/i

/** Figures that tell a size or an offer, where somebody forgot the amount before them: "1/2 codo", "2x1 Refresco", "600ml agua". */
const MEDIDA =
  /^(\d+)\/(\d+)(?=\s*["'A-Za-zÁÉÍÓÚÜÑáéíóúüñ])|^\d[\d.,]*\s*(?:ml|kgs?|grs?|oz|cm|mm|lts?)(?![\wáéíóúüñ])/i
const POR_PEGADO = /^(\d[\d.,]*)(x)(\$?\d[\d.,]*)/i
const POR = /^(\d[\d.,]*)(\s*x\s*)(\$?\d[\d.,]*)/i

/** "2x1" is an offer, and no sum. */
const esOferta = (cuantos: string, precio: string) =>
  /^\d+$/.test(cuantos) && Number(cuantos) - Number(precio) === 1

/**
 * Phones have keys of their own for these signs, or put a longer dash there, and what is pasted has other spaces. Each stays one
 * character. Unlike the letter, "×" before a number is a sign.
 */
const comoEnTeclado = (texto: string): string =>
  texto
    .replace(/\s/g, ' ')
    .replace(/[÷⁄∕]/g, '/')
    .replace(/[−‐‑–—](?= ?[$(\d])/g, '-')
    .replace(
      /([\d.,]*)×(?= ?[-+$(]*([\d.,]*))/g,
      (_, antes, despues) => `${antes}${despues && !esOferta(antes, despues) ? '*' : 'x'}`,
    )

type Operar = (a: number, b: number) => number
const SUMAS: Record<string, Operar> = { '+': (a, b) => a + b, '-': (a, b) => a - b }
const PRODUCTOS: Record<string, Operar> = { '*': (a, b) => a * b, '/': (a, b) => a / b }

/** Why a text has no amount at its start. */
export class ErrorFormula extends Error {}

/** It begins with words. */
export class ErrorSinMonto extends ErrorFormula {}

/** Reads the sum at the beginning of a text as an adding machine would: "(100+50)/3 luz" is 50, and "luz" is left. */
export class EvaluadorFormula {
  private lugar = 0
  private readonly texto: string

  constructor(private readonly escrito: string) {
    this.texto = comoEnTeclado(escrito)
  }

  /** The sum itself, as it was typed. */
  get leido(): string {
    return this.texto.slice(0, this.lugar).trim()
  }

  /** What follows the sum. */
  get resto(): string {
    return this.escrito.slice(this.lugar).trim()
  }

  leer(): number {
    if (this.lugar === 0) this.exigirMonto()
    return this.cadena(SUMAS, () => this.cadena(PRODUCTOS, () => this.factor()))
  }

  private exigirMonto(): void {
    const [medida, parte, entero] = MEDIDA.exec(this.texto) ?? []
    if (medida && !(Number(parte) >= Number(entero)))
      throw new ErrorFormula(`Escribe el monto antes de «${medida}».`)
    this.exigirSinPor(POR)
  }

  /** "2x15 vasos" may be 30 pesos; "2x1 Refresco" never is 2. */
  private exigirSinPor(por: RegExp): void {
    const [escrito, cuantos, , precio] = por.exec(this.texto.slice(this.lugar)) ?? []
    if (!escrito) return
    const sugerida = esOferta(cuantos!, precio!) ? '' : `, o usa ${cuantos}*${precio}`
    throw new ErrorFormula(`Escribe el monto antes de «${escrito}»${sugerida}.`)
  }

  private get empiezaNombre(): boolean {
    const suelto = this.texto[this.lugar - 1] === ' '
    return (suelto ? NOMBRE : NOMBRE_PEGADO).test(this.texto.slice(this.lugar))
  }

  private get siguiente(): string {
    while (this.texto[this.lugar] === ' ') this.lugar++
    return this.texto[this.lugar] ?? ''
  }

  /** Operators of one rank, from left to right. A letter begins the words. */
  private cadena(operadores: Record<string, Operar>, leerParte: () => number): number {
    let valor = leerParte()
    for (;;) {
      const signo = this.siguiente
      const operar = LETRA.test(signo) || this.empiezaNombre ? undefined : operadores[signo]
      if (!operar) return valor
      this.lugar++
      const parte = leerParte()
      if (signo === '/' && parte === 0) throw new ErrorFormula('No se puede dividir entre 0.')
      valor = operar(valor, parte)
    }
  }

  private factor(): number {
    const signo = this.siguiente
    if (signo === '+' || signo === '-') {
      this.lugar++
      return signo === '-' ? -this.factor() : this.factor()
    }
    if (signo !== '(') return this.numero()
    this.lugar++
    const valor = this.leer()
    if (this.siguiente !== ')') throw new ErrorFormula('Falta cerrar el paréntesis.')
    this.lugar++
    return valor
  }

  private numero(): number {
    const [pesos = ''] = /^\$ ?(?=\d)/.exec(this.texto.slice(this.lugar)) ?? []
    this.lugar += pesos.length
    const aqui = this.texto.slice(this.lugar)
    const [leido] = NUMERO.exec(aqui) ?? []
    if (!leido)
      throw this.lugar === 0
        ? new ErrorSinMonto('Escribe un monto o cuenta al inicio')
        : new ErrorFormula(`Falta un número después de "${this.texto.slice(0, this.lugar).trim()}".`)
    this.exigirSinPor(POR_PEGADO)
    const [cifras = ''] = CIFRAS.exec(aqui) ?? []
    if (cifras.length > leido.length) return this.deOtraForma(cifras)
    this.lugar += leido.length
    if (/^ *%/.test(this.texto.slice(this.lugar)))
      throw new ErrorFormula(`Escribe el monto con el ${leido}% ya calculado.`)
    const enGrupos = /^\d{1,3}(,\d{3})+/.test(leido)
    return Number(enGrupos ? leido.replaceAll(',', '') : leido.replace(',', '.'))
  }

  private deOtraForma(cifras: string): number {
    const valor = leerDinero(cifras)
    if (valor === undefined) throw new ErrorFormula(`Escribe «${cifras}» como 1,250.50.`)
    this.lugar += cifras.length
    return valor
  }
}
