import { redondear2 } from '#data/database/valores'
import type { TipoVehiculo } from './Boleto'
import type { Tarifa } from './Tarifa'

const HORA = 60
const DIA = 24 * HORA

const dos = (numero: number) => String(numero).padStart(2, '0')

/** 02:30 h */
const formatearDuracion = (minutos: number): string =>
  `${dos(Math.floor(minutos / HORA))}:${dos(minutos % HORA)} h`

interface Estancia {
  readonly entrada?: Date
  readonly tipoVehiculo: TipoVehiculo
}

export interface CobroEstancia {
  readonly duracion: string
  /** What the customer pays. */
  readonly importe: number
  /** How that comes about. */
  readonly detalle: string
}

/** What a stay costs that ends now: the first hour, then fractions, and no day more than the shop has set. */
export function calcularCobro(
  { entrada, tipoVehiculo }: Estancia,
  ahora: Date,
  tarifa: Tarifa,
  perdido = false,
): CobroEstancia {
  // An entry "after" the exit: somebody has put a clock right.
  const minutos = entrada ? Math.max(Math.trunc((+ahora - +entrada) / 60_000), 0) : 0
  const duracion = formatearDuracion(minutos)
  const { minutosTolerancia, costoFraccion } = tarifa
  if (perdido) return { duracion, importe: tarifa.boletoPerdido, detalle: 'Boleto perdido' }
  if (minutos <= minutosTolerancia)
    return { duracion, importe: 0, detalle: `Dentro de tolerancia (${minutosTolerancia} min)` }

  const primera = {
    auto: tarifa.primeraHora,
    moto: tarifa.tarifaMoto,
    camioneta: tarifa.tarifaCamioneta,
  }[tipoVehiculo]
  const tope = tarifa.tarifaMaximaDia > 0 ? tarifa.tarifaMaximaDia : Number.POSITIVE_INFINITY
  const fracciones = (de: number) => Math.max(Math.ceil((de - HORA) / Math.max(tarifa.minutosFraccion, 1)), 0)
  const hasta = (de: number) => (de > 0 ? primera + fracciones(de) * costoFraccion : 0)

  if (minutos <= HORA) return { duracion, importe: redondear2(primera), detalle: '1ra hora' }
  if (minutos <= DIA) {
    const importe = hasta(minutos)
    const n = fracciones(minutos)
    const detalle = `1ra hora + ${n} ${n === 1 ? 'fracción' : 'fracciones'}`
    return importe > tope
      ? { duracion, importe: redondear2(tope), detalle: 'Tope máximo del día' }
      : { duracion, importe: redondear2(importe), detalle }
  }
  const dias = Math.floor(minutos / DIA)
  const resto = minutos % DIA
  const deDia = Number.isFinite(tope) ? tope : hasta(DIA)
  // Up to an hour costs that hour, whatever a day may cost.
  const deResto = resto <= HORA ? hasta(resto) : Math.min(hasta(resto), tope)
  return {
    duracion,
    importe: redondear2(dias * deDia + deResto),
    detalle: `${dias} ${dias === 1 ? 'día' : 'días'} + ${formatearDuracion(resto)}`,
  }
}
