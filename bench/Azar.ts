/** Random choices that a seed repeats exactly. */
export class Azar {
  constructor(private estado: number) {}

  /** From 0 up to, but never, 1. */
  siguiente(): number {
    this.estado = (this.estado + 0x6d2b79f5) | 0
    let t = Math.imul(this.estado ^ (this.estado >>> 15), 1 | this.estado)
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296
  }

  entero(desde: number, hasta: number): number {
    return desde + Math.floor(this.siguiente() * (hasta - desde + 1))
  }

  uno<T>(lista: readonly T[]): T {
    return lista[Math.floor(this.siguiente() * lista.length)]!
  }

  /** The first ones far more often than the last, as a shop sells its products. */
  popular<T>(lista: readonly T[]): T {
    return lista[Math.floor(this.siguiente() ** 3 * lista.length)]!
  }

  digitos(cuantos: number): string {
    return Array.from({ length: cuantos }, () => this.entero(0, 9)).join('')
  }

  bytes(cuantos: number): Uint8Array {
    return Uint8Array.from({ length: cuantos }, () => this.entero(0, 255))
  }
}
