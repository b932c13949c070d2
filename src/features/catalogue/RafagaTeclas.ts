const PAUSA_MS = 50
const CODIGO_MINIMO = 6

interface Tecla {
  key: string
  /** When it was pressed, however late it is handled. */
  timeStamp: number
}

/**
 * Tells a scanner from fingers. It writes its code behind whatever stands in the field, faster than anybody types, and
 * ends with Enter: then the code alone is meant.
 */
export class RafagaTeclas {
  private desde = 0
  private ultima = Number.NEGATIVE_INFINITY

  /** Before the key changes the text. */
  tecla({ key, timeStamp }: Tecla, texto: string): void {
    if (key.length !== 1) return
    if (timeStamp - this.ultima > PAUSA_MS) this.desde = texto.length
    this.ultima = timeStamp
  }

  /** What the text of the field means now. */
  leer(texto: string): string {
    const codigo = texto.slice(this.desde)
    return codigo.length >= CODIGO_MINIMO && this.desde > 0 ? codigo : texto
  }
}
