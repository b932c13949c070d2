import { unirBytes } from '../unirBytes'

/** Sends one frame; text frames only say how many frames have arrived. */
type Enlace = (trama: Uint8Array<ArrayBuffer> | string) => void

/** A longer message travels in several frames: one of full size says that more of it follows. */
export const BYTES_POR_TRAMA = 4 * 1024 * 1024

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
  private partes: Uint8Array[] = []

  constructor(private alRecibir: (mensaje: Uint8Array) => void) {}

  enviar(mensaje: Uint8Array<ArrayBuffer>): void {
    for (let desde = 0; desde <= mensaje.length; desde += BYTES_POR_TRAMA) {
      const trama = mensaje.subarray(desde, desde + BYTES_POR_TRAMA)
      this.enviados.push(trama)
      this.enlace?.(trama)
    }
  }

  /** `recibidos`: how many frames the other side has so far. */
  conectar(enlace: Enlace, recibidos: number): void {
    this.enlace = enlace
    this.confirmar(recibidos)
    for (const trama of this.enviados) enlace(trama)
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
    if (trama.length === BYTES_POR_TRAMA) this.partes.push(trama)
    else this.alRecibir(this.partes.length ? unirBytes([...this.partes.splice(0), trama]) : trama)
  }

  private confirmar(recibidos: number) {
    this.enviados.splice(0, recibidos - this.confirmados)
    this.confirmados = recibidos
  }
}
