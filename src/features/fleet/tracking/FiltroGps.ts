import type { Posicion } from '#platform/Ubicacion'
import { distancia } from '../distancias'

const PRECISION_M = 50
/** So many imprecise ones in a row are refused; then they are all there is. */
const RECHAZOS = 5
const HUECO_MS = 45_000
const SALTO = { metros: 600, ms: 10_000 }
const KMH_MAXIMO = 180
const KMH_TOPE = 220
/** So much a parked vehicle wanders on any way: what is closer together is one stop there. */
const NITIDA_M = 20
/** In metres a second, by the device's own word: only satellites tell it. */
const EN_MARCHA = 1
/** Whose device only ever knows about where he is would else stand still on his way through the town. */
const ERROR_USUAL_M = 300

interface Juicio {
  vale: boolean
  /** Where he was: a position that can't tell whether he has moved leaves him where he stood. */
  lugar: Posicion
  /** Why it was refused, or what is special about it. */
  motivo?: string
  kmh: number
}

const segundosEntre = (de: Posicion, a: Posicion) => (a.ms - de.ms) / 1000

/**
 * Indoors a device is off by a hundred metres, each time to another side: whoever sat in the shop all day had driven 70 km. Only
 * what lies beyond its own error is a move.
 */
export function sigueAhi(ancla: Posicion | undefined, posicion: Posicion): boolean {
  const { precision, velocidad = 0 } = posicion
  if (!ancla || precision <= NITIDA_M || precision < ancla.precision || velocidad >= EN_MARCHA) return false
  const margen = 2 * precision
  return (
    distancia(ancla, posicion) < (precision > 4 * ancla.precision ? margen : Math.min(margen, ERROR_USUAL_M))
  )
}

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
    if (motivo) return { vale: false, lugar: posicion, motivo, kmh: 0 }
    const hueco = this.ancla ? ahora - this.anclaEn : 0
    const { latitud, longitud, precision } = (sigueAhi(this.ancla, posicion) && this.ancla) || posicion
    const lugar = { ...posicion, latitud, longitud, precision }
    this.kmh = this.velocidad(lugar)
    this.ancla = lugar
    this.anclaEn = ahora
    const nuevo = hueco >= HUECO_MS && `nuevo tramo tras hueco de ${Math.floor(hueco / 1000)} s`
    return { vale: true, lugar, kmh: this.kmh, ...(nuevo && { motivo: nuevo }) }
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
