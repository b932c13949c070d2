import { obtenerListaAsignaciones } from './ListaAsignaciones'
import { obtenerListaHojasDia } from './ListaHojasDia'
import { obtenerListaUbicaciones } from './ListaUbicaciones'
import type { PuntoGps } from './PuntoGps'
import { kmRecorridos } from './recorrido'
import { turnosUnidad } from './turnosUnidad'

export interface DiaUnidad {
  dia: string
  /** UUIDs of who drove it. */
  choferes: readonly string[]
  puntos: readonly PuntoGps[]
  km: number
  litros: number
}

/** `consumo`: litres in 100 km, where somebody has said so. */
export const litrosDe = (km: number, consumo: number): number => (km * (consumo || 10)) / 100

/** Where a vehicle was on a day, and what that came to. */
export function recorridoUnidad(unidad: string, dia: string, consumo: number): DiaUnidad {
  const asignado = obtenerListaAsignaciones().choferDe(unidad, dia)
  const turnos = turnosUnidad(unidad, obtenerListaHojasDia().delDia(dia), asignado)
  const tramos = turnos.map(({ chofer, desde, hasta }) =>
    obtenerListaUbicaciones()
      .recorrido(chofer, dia)
      .filter(({ ms }) => ms >= desde && ms < hasta),
  )
  // From where one leaves it to where the next one takes it, nobody drove.
  const km = tramos.reduce((suma, puntos) => suma + kmRecorridos(puntos), 0)
  return {
    dia,
    choferes: [...new Set(turnos.map(({ chofer }) => chofer))],
    puntos: tramos.flat(),
    km,
    litros: litrosDe(km, consumo),
  }
}
