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
  private desde = 0
  private primera = 0
  private ultima = Number.NEGATIVE_INFINITY

  /** Before the key changes the text. */
  tecla({ key, timeStamp }: Tecla, texto: string): void {
    if (key.length !== 1) return
    if (timeStamp - this.ultima > PAUSA_MS) {
      this.desde = texto.length
      this.primera = timeStamp
    }
    this.ultima = timeStamp
  }

  /** What the text of the field means now. */
  leer(texto: string): string {
    const codigo = texto.slice(this.desde)
    const porTecla = (this.ultima - this.primera) / (codigo.length - 1)
    return codigo.length >= CODIGO_MINIMO && porTecla <= POR_TECLA_MS ? codigo : texto
  }
}
