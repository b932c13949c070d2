import { unirBytes } from './unirBytes'

/** A scale sends up to fifty frames a second: they are handed over in bundles. */
const MS_POR_ENTREGA = 50
/** Of a device that nobody listens to, only the newest is kept. */
const BYTES_GUARDADOS = 64 * 1024

/** What a device has sent, until somebody asks for it. */
export class BytesRecibidos {
  private partes: Uint8Array[] = []
  private bytes = 0
  private fin?: { error?: Error }
  private despertar = () => {}

  llegar(parte: Uint8Array): void {
    this.partes.push(parte)
    this.bytes += parte.length
    while (this.partes.length > 1 && this.bytes > BYTES_GUARDADOS) this.bytes -= this.partes.shift()!.length
    this.despertar()
  }

  /** With an error where the line broke. */
  terminar(error?: Error): void {
    this.fin ??= { error }
    this.despertar()
  }

  async recibir(): Promise<Uint8Array | undefined> {
    if (!this.partes.length && !this.fin)
      await new Promise<void>(seguir => {
        this.despertar = seguir
      })
    if (!this.fin) await new Promise(seguir => setTimeout(seguir, MS_POR_ENTREGA))
    this.bytes = 0
    if (this.partes.length) return unirBytes(this.partes.splice(0))
    if (this.fin?.error) throw this.fin.error
    return undefined
  }
}
