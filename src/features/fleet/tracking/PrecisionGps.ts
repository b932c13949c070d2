/** Where the user allows only an approximate location, the device is off by this much or more … */
const APROXIMADA_M = 1000
/** … and stays so: one that still looks for its satellites gets better sooner. */
const BUSCANDO_MS = 120_000

/** Tells whether a device may say where it is, or only about where. */
export class PrecisionGps {
  private mejor = Number.POSITIVE_INFINITY
  private desde: number | undefined

  anotar(metros: number, ahora: number) {
    this.desde ??= ahora
    this.mejor = Math.min(this.mejor, metros)
  }

  esAproximada(ahora: number): boolean {
    return this.desde !== undefined && this.mejor >= APROXIMADA_M && ahora - this.desde >= BUSCANDO_MS
  }
}
