import fs from 'node:fs'
import { descargar } from './dejarCopia'

const CABEZA = 32
const FICHA = 24
/** Where in the card of an entry its page stands, how large the database was after it (0 within a transaction), and so on. */
const EN_FICHA = { pagina: 0, confirmado: 4, sal: 8, suma: 16 }

/** How its numbers are written: the smallest part first, or last. */
const FORMATOS = [0x377f0682, 0x377f0683]
const VERSION = 3007000
const PAGINA_USUAL = 4096

type Suma = readonly [number, number]

const iguales = (a: Suma, b: Suma) => a[0] === b[0] && a[1] === b[1]

/** Bytes of a page, as the file itself has it; the usual ones where it can't tell. */
function paginaDe(base: string): number {
  if (!fs.existsSync(base)) return PAGINA_USUAL
  const archivo = fs.openSync(base, 'r')
  try {
    const bytes = new Uint8Array(2)
    fs.readSync(archivo, bytes, 0, 2, 16)
    const pagina = new DataView(bytes.buffer).getUint16(0)
    return pagina >= 512 && Number.isInteger(Math.log2(pagina)) ? pagina : PAGINA_USUAL
  } finally {
    fs.closeSync(archivo)
  }
}

/**
 * SQLite's write-ahead log: what was saved last stands there before it goes into the file itself. After a power cut SQLite takes
 * it up to the first entry that isn't whole and forgets the rest: right for the one that was just being written, but damage
 * before it would take confirmed sales along.
 */
export class DiarioWal {
  private readonly datos: DataView
  private readonly pagina: number
  private readonly cuantos: number
  private readonly menorPrimero: boolean

  /** Nothing where there is none, or nothing that was confirmed stands in it. */
  static leer(base: string): DiarioWal | undefined {
    const ruta = `${base}-wal`
    if (!((fs.statSync(ruta, { throwIfNoEntry: false })?.size ?? 0) > CABEZA)) return undefined
    const bytes = fs.readFileSync(ruta)
    const diario = new DiarioWal(ruta, bytes)
    return diario.conCabeza() ? diario : DiarioWal.reponerCabeza(ruta, bytes, paginaDe(base))
  }

  /** Without its head SQLite takes all of it for nothing. The entries bear the same marks, and tell what it was. */
  private static reponerCabeza(ruta: string, bytes: Uint8Array, pagina: number): DiarioWal | undefined {
    for (let bit = 0; bit < CABEZA * 8; bit++) {
      const cabeza = bytes.slice(0, CABEZA)
      cabeza[bit >> 3]! ^= 1 << (bit & 7)
      if (!new DiarioWal(ruta, cabeza).conCabeza()) continue
      const otra = bytes.slice()
      otra.set(cabeza)
      return new DiarioWal(ruta, otra, true)
    }
    for (const formato of FORMATOS) {
      const otra = bytes.slice()
      const cabeza = new DataView(otra.buffer, otra.byteOffset)
      for (const [i, valor] of [formato, VERSION, pagina, 0].entries()) cabeza.setUint32(i * 4, valor)
      const diario = new DiarioWal(ruta, otra, true)
      if (diario.tomarSal()) return diario
    }
    return undefined
  }

  private constructor(
    private readonly ruta: string,
    private readonly bytes: Uint8Array,
    /** It stands here, but not in the file. */
    private readonly cabezaRepuesta = false,
  ) {
    this.datos = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
    this.menorPrimero = this.datos.getUint32(0) === 0x377f0682
    this.pagina = this.datos.getUint32(8)
    this.cuantos = Math.floor((bytes.length - CABEZA) / (FICHA + this.pagina))
  }

  private conCabeza(): boolean {
    const formato = FORMATOS.includes(this.datos.getUint32(0))
    return formato && iguales(this.sumar([0, 0], 0, 24), this.sumaEn(24))
  }

  /** That of the first entry that goes on from the one before it. */
  private tomarSal(): boolean {
    let i = 1
    while (i < this.cuantos && !iguales(this.calcular(i), this.sumaDe(i))) i++
    if (i >= this.cuantos) return false
    const sal = this.lugar(i) + EN_FICHA.sal
    this.bytes.set(this.bytes.subarray(sal, sal + 8), 16)
    this.sumar([0, 0], 0, 24).forEach((parte, n) => {
      this.datos.setUint32(24 + n * 4, parte)
    })
    return true
  }

  /** Whole transactions follow something that can't be read: they had been confirmed. */
  get danado(): boolean {
    if (this.cabezaRepuesta) return this.ultimaConfirmada >= 0
    let mala = 0
    while (mala < this.cuantos && this.esBuena(mala)) mala++
    let siguen = this.esSuya(mala) && this.campo(mala, 'confirmado') ? 1 : 0
    for (let i = mala + 1; i < this.cuantos && siguen < 2; i++)
      if (this.campo(i, 'confirmado') && this.esBuena(i)) siguen++
    return siguen > 1
  }

  /**
   * Writes it so that SQLite takes all of it. The answer is whether it is whole: false where the last that is known of a page is
   * damaged. Most of what stands there can be read all the same.
   */
  sanar(): boolean {
    const ultima = this.ultimaConfirmada
    const quedan: number[] = []
    const dudosas = new Set<number>()
    for (let i = 0; i <= ultima; i++) {
      const pagina = this.campo(i, 'pagina')
      const bien = iguales(this.calcular(i), this.sumaDe(i)) || this.soloSuma(i)
      const seSabeCual = bien || (this.esSuya(i) && pagina > 0 && pagina <= this.campo(ultima, 'confirmado'))
      if (seSabeCual) quedan.push(i)
      if (bien) dudosas.delete(pagina)
      else dudosas.add(seSabeCual ? pagina : 0)
    }
    this.escribir(quedan)
    return dudosas.size === 0
  }

  private get ultimaConfirmada(): number {
    let ultima = this.cuantos - 1
    while (ultima >= 0 && !(this.campo(ultima, 'confirmado') && this.esBuena(ultima))) ultima--
    return ultima
  }

  private escribir(quedan: readonly number[]) {
    const largo = FICHA + this.pagina
    const bytes = new Uint8Array(CABEZA + quedan.length * largo)
    const sal = this.bytes.subarray(16, 24)
    bytes.set(this.bytes.subarray(0, CABEZA))
    const nuevo = new DiarioWal(this.ruta, bytes)
    for (const [i, anterior] of quedan.entries()) {
      bytes.set(this.bytes.subarray(this.lugar(anterior), this.lugar(anterior) + largo), nuevo.lugar(i))
      bytes.set(sal, nuevo.lugar(i) + EN_FICHA.sal)
      nuevo.ponerSuma(i, nuevo.calcular(i))
    }
    const provisional = `${this.ruta}.tmp`
    fs.writeFileSync(provisional, bytes)
    descargar(provisional)
    fs.renameSync(provisional, this.ruta)
  }

  /** Not the entry is damaged but its sum: the next one goes on from the right one. */
  private soloSuma(i: number): boolean {
    const suma = this.calcular(i)
    if (i + 1 >= this.cuantos || !iguales(this.calcular(i + 1, suma), this.sumaDe(i + 1))) return false
    this.ponerSuma(i, suma)
    return true
  }

  private esBuena = (i: number) => this.esSuya(i) && iguales(this.calcular(i), this.sumaDe(i))

  /** Behind the last entry there may be some of an earlier round. */
  private esSuya = (i: number) =>
    i < this.cuantos &&
    [0, 4].every(n => this.datos.getUint32(this.lugar(i) + EN_FICHA.sal + n) === this.datos.getUint32(16 + n))

  private lugar = (i: number) => CABEZA + i * (FICHA + this.pagina)
  private campo = (i: number, campo: keyof typeof EN_FICHA) =>
    this.datos.getUint32(this.lugar(i) + EN_FICHA[campo])
  private sumaEn = (lugar: number): Suma => [this.datos.getUint32(lugar), this.datos.getUint32(lugar + 4)]
  private sumaDe = (i: number) => this.sumaEn(i < 0 ? 24 : this.lugar(i) + EN_FICHA.suma)

  private ponerSuma(i: number, suma: Suma) {
    suma.forEach((parte, n) => {
      this.datos.setUint32(this.lugar(i) + EN_FICHA.suma + n * 4, parte)
    })
  }

  /** Each sum goes on from the one before. */
  private calcular(i: number, previa = this.sumaDe(i - 1)): Suma {
    const lugar = this.lugar(i)
    return this.sumar(this.sumar(previa, lugar, 8), lugar + FICHA, this.pagina)
  }

  private sumar([a, b]: Suma, desde: number, bytes: number): Suma {
    for (let lugar = desde; lugar < desde + bytes; lugar += 8) {
      a = (a + this.datos.getUint32(lugar, this.menorPrimero) + b) >>> 0
      b = (b + this.datos.getUint32(lugar + 4, this.menorPrimero) + a) >>> 0
    }
    return [a, b]
  }
}
