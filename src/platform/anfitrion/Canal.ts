/** Sends one frame; text frames only say how many messages have arrived. */
export type Enlace = (trama: Uint8Array<ArrayBuffer> | string) => void

/**
 * Messages in order, each exactly once, also over a socket that drops and comes back: what the other side has
 * not confirmed is kept and sent again.
 */
export class Canal {
  recibidos = 0
  private enviados: Uint8Array<ArrayBuffer>[] = []
  private confirmados = 0
  private enlace?: Enlace
  private porConfirmar?: ReturnType<typeof setTimeout>

  constructor(private alRecibir: (mensaje: Uint8Array) => void) {}

  enviar(mensaje: Uint8Array<ArrayBuffer>): void {
    this.enviados.push(mensaje)
    this.enlace?.(mensaje)
  }

  /** `recibidos`: how many messages the other side has so far. */
  conectar(enlace: Enlace, recibidos: number): void {
    this.enlace = enlace
    this.confirmar(recibidos)
    for (const mensaje of this.enviados) enlace(mensaje)
  }

  desconectar(): void {
    this.enlace = undefined
    clearTimeout(this.porConfirmar)
    this.porConfirmar = undefined
  }

  recibir(trama: Uint8Array | string): void {
    if (typeof trama === 'string') {
      this.confirmar(Number(trama))
      return
    }
    this.recibidos++
    this.porConfirmar ??= setTimeout(() => {
      this.porConfirmar = undefined
      this.enlace?.(String(this.recibidos))
    }, 50)
    this.alRecibir(trama)
  }

  private confirmar(recibidos: number) {
    this.enviados.splice(0, recibidos - this.confirmados)
    this.confirmados = recibidos
  }
}
