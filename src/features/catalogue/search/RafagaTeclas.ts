import { esBarrasEntero } from '#nav/keyboard/codigoBarras'

/** Whoever scans after typing has put the keyboard down first. */
const PAUSA_MS = 300
/** Nobody types this fast, key after key. */
const POR_TECLA_MS = 40
const CODIGO_MINIMO = 6

interface Tecla {
  key: string
  /** When it was pressed, however late it is handled. */
  timeStamp: number
}

/**
 * Tells a scanner from fingers. It writes its code behind whatever stands in the field and ends with Enter: then the
 * code alone is meant.
 */
export class RafagaTeclas {
  private escrito = ''
  private primera = 0
  private ultima = Number.NEGATIVE_INFINITY

  tecla({ key, timeStamp }: Tecla): void {
    if (key.length !== 1) return
    if (timeStamp - this.ultima > PAUSA_MS) {
      this.escrito = ''
      this.primera = timeStamp
    }
    this.escrito += key
    this.ultima = timeStamp
  }

  /** What the text of the field means now. `conoce`: whether the shop has a product of that code. */
  leer(texto: string, conoce: (codigo: string) => boolean = () => false): string {
    const { escrito } = this
    const porTecla = (this.ultima - this.primera) / (escrito.length - 1)
    const deLector = escrito.length >= CODIGO_MINIMO && porTecla <= POR_TECLA_MS
    if (!deLector || !texto.endsWith(escrito)) return texto
    // It may have made a pause behind its first letters.
    const entero = (esBarrasEntero(texto) && !esBarrasEntero(escrito)) || conoce(texto)
    return entero ? texto : escrito
  }
}
