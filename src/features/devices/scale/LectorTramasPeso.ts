import type { ConfigBascula } from './ConfigBascula'

export interface LecturaPeso {
  /** As it lies there, container and all. */
  readonly pesoKg: number
  readonly estable: boolean
  readonly sobrecarga: boolean
}

const FIN_DE_TRAMA = [13, 10, 3]
/** A scale that never ends a frame doesn't fill the memory. */
const BYTES_POR_TRAMA = 256
/** 1.002 − 1.000 is more than 0.002 for a computer. */
const HOLGURA = 1e-9
const KILOS_POR_LIBRA = 0.45359237
/** No scale of a shop carries more: a figure beyond it is something else. */
const KILOS_MAXIMOS = 10_000

/** Pounds as kilos, to a tenth of a gram. */
const aKilos = (valor: number, unidad = 'kg') =>
  unidad === 'g'
    ? valor / 1000
    : unidad.startsWith('lb')
      ? Math.round(valor * KILOS_POR_LIBRA * 10_000) / 10_000
      : valor

/** The number with a unit; failing that, the first one. */
function leerNumeroPeso(texto: string): number | undefined {
  const partes =
    /([-+])?\s*(\d+(?:[.,]\d+)?)\s*(kg|lbs|lb|g)\b/i.exec(texto) ?? /([-+])?\s*(\d+(?:[.,]\d+)?)/.exec(texto)
  if (!partes) return undefined
  const [, signo, cifras = '', unidad] = partes
  const kilos = aKilos(Number(cifras.replace(',', '.')), unidad?.toLowerCase())
  if (kilos > KILOS_MAXIMOS) return undefined
  return signo === '-' && kilos ? -kilos : kilos
}

/** Makes readings of the short texts that a scale sends, and judges whether the weight has settled. */
export class LectorTramasPeso {
  private trama: number[] = []
  private ultimos: number[] = []

  constructor(private readonly config: Pick<ConfigBascula, 'lecturas_estables' | 'tolerancia_kg'>) {}

  /** The readings that these bytes complete. */
  leer(bytes: Uint8Array): LecturaPeso[] {
    const lecturas: LecturaPeso[] = []
    for (const byte of bytes) {
      if (!FIN_DE_TRAMA.includes(byte)) {
        this.trama.push(byte)
        if (this.trama.length > BYTES_POR_TRAMA) this.trama.shift()
      } else if (this.trama.length > 0) {
        const lectura = this.leerTrama(String.fromCharCode(...this.trama.splice(0)))
        if (lectura) lecturas.push(lectura)
      }
    }
    return lecturas
  }

  private leerTrama(cruda: string): LecturaPeso | undefined {
    // At the wrong speed or parity some digits arrive whole, and others don't: "1.350" would be 350 kilos.
    if (/[\x80-\xff]/.test(cruda)) return undefined
    // biome-ignore lint/suspicious/noControlCharactersInRegex: such as the STX that begins a frame
    const texto = cruda.replace(/[\x00-\x1f\x7f]/g, ' ').trim()
    const mayusculas = texto.toUpperCase()
    const sobrecarga = /(^|[^A-Z])(OL|OVER|----)/.test(mayusculas)
    const pesoKg = leerNumeroPeso(texto)
    if (pesoKg === undefined) return sobrecarga ? { pesoKg: 0, estable: false, sobrecarga } : undefined
    const quieto = this.anotar(pesoKg)
    const dice = /(?:^|[^A-Z])(ST|US)(?![A-Z])/g
    const avisos = [...mayusculas.matchAll(dice)].map(([, aviso]) => aviso)
    const estable = avisos.includes('ST') || (!avisos.includes('US') && quieto)
    return { pesoKg, estable: estable && !sobrecarga, sobrecarga }
  }

  private anotar(peso: number): boolean {
    const { lecturas_estables, tolerancia_kg } = this.config
    this.ultimos = [...this.ultimos, peso].slice(-lecturas_estables)
    const diferencia = Math.max(...this.ultimos) - Math.min(...this.ultimos)
    return this.ultimos.length === lecturas_estables && diferencia <= tolerancia_kg + HOLGURA
  }
}

/** "W\r" as the scale wants it: \r, \n and \x05 stand for what no key types. */
export function decodificarComando(comando: string): Uint8Array {
  const bytes = Array.from(
    comando.matchAll(/\\x([0-9a-f]{2})|\\(.)|(.)/gis),
    ([, hexadecimal, escapado, simple]) =>
      hexadecimal
        ? Number.parseInt(hexadecimal, 16)
        : escapado
          ? ({ r: 13, n: 10 }[escapado] ?? escapado.charCodeAt(0))
          : simple!.charCodeAt(0),
  )
  return new Uint8Array(bytes.filter(byte => byte <= 255))
}
