import type { Posicion } from '#platform/Ubicacion'
import { distancia } from '../distancias'

const PRECISION_M = 50
/** So many imprecise ones in a row are refused; then they are all there is. */
const RECHAZOS = 5
const HUECO_MS = 45_000
const SALTO = { metros: 600, ms: 10_000 }
const KMH_MAXIMO = 180
const KMH_TOPE = 220

interface Juicio {
  vale: boolean
  /** Why it was refused, or what is special about it. */
  motivo?: string
  kmh: number
}

const segundosEntre = (de: Posicion, a: Posicion) => (a.ms - de.ms) / 1000

/** Tells where somebody was from where his device only thought that he was. */
export class FiltroGps {
  /** The last one that counted. */
  ancla: Posicion | undefined
  private anclaEn = 0
  private rechazos = 0
  private mejor = Number.POSITIVE_INFINITY
  private kmh = 0

  /** `ahora`: by a clock that nobody sets back. */
  juzgar(posicion: Posicion, ahora: number): Juicio {
    const motivo = this.motivoDeRechazo(posicion, ahora)
    if (motivo) return { vale: false, motivo, kmh: 0 }
    const hueco = this.ancla ? ahora - this.anclaEn : 0
    this.kmh = this.velocidad(posicion)
    this.ancla = posicion
    this.anclaEn = ahora
    const nuevo = hueco >= HUECO_MS && `nuevo tramo tras hueco de ${Math.floor(hueco / 1000)} s`
    return { vale: true, kmh: this.kmh, ...(nuevo && { motivo: nuevo }) }
  }

  olvidar() {
    this.ancla = undefined
    this.kmh = 0
  }

  private motivoDeRechazo(posicion: Posicion, ahora: number): string | undefined {
    const { precision } = posicion
    const { ancla } = this
    if (precision > PRECISION_M && precision > this.mejor && this.rechazos < RECHAZOS && ancla) {
      this.rechazos++
      return `precisión de ${Math.round(precision)} m`
    }
    // A precise one ends the row: or after five bad ones in a morning all bad ones of the day would count.
    if (precision < this.mejor || precision <= PRECISION_M) this.rechazos = 0
    this.mejor = Math.min(this.mejor, precision)
    if (!ancla || ahora - this.anclaEn >= HUECO_MS) return undefined
    const segundos = segundosEntre(ancla, posicion)
    if (segundos <= 0) return undefined
    const metros = distancia(ancla, posicion)
    if (segundos * 1000 < SALTO.ms && metros > SALTO.metros)
      return `salto de ${Math.round(metros)} m en ${Math.floor(segundos)} s`
    const kmh = (metros / segundos) * 3.6
    return kmh > KMH_MAXIMO ? `velocidad imposible: ${Math.round(kmh)} km/h` : undefined
  }

  private velocidad(posicion: Posicion): number {
    const { velocidad = 0 } = posicion
    const sensor = velocidad >= 0.3 ? velocidad * 3.6 : undefined
    const segundos = this.ancla ? segundosEntre(this.ancla, posicion) : 0
    let medida: number | undefined
    if (this.ancla && segundos >= 0.8) {
      const metros = distancia(this.ancla, posicion)
      medida = metros < 1.5 ? 0 : Math.min((metros / segundos) * 3.6, KMH_TOPE)
    }
    if (sensor === undefined || medida === undefined) return sensor ?? medida ?? this.kmh
    return Math.abs(sensor - medida) > 5 ? medida : 0.65 * sensor + 0.35 * medida
  }
}
