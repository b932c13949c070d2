import { ajustesMonitoreo, seLimpio } from './AjustesMonitoreo'
import { caminoLocal } from './caminosLocales'
import type { HojaDia } from './ListaHojasDia'
import { obtenerListaUbicaciones } from './ListaUbicaciones'
import type { Unidad } from './ListaUnidades'
import type { PuntoGps } from './PuntoGps'
import { kmRecorridos, litrosDe } from './recorrido'
import { turnosDe } from './turnosUnidad'

export interface DiaUnidad {
  dia: string
  /** UUIDs of who drove it. */
  choferes: readonly string[]
  puntos: readonly PuntoGps[]
  km: number
  litros: number
}

interface DeQuien {
  /** Only what he drove of it. */
  chofer?: string
  /** Where somebody was that day, as far as this device knows. */
  puntosDe?: (chofer: string) => readonly PuntoGps[]
}

function caminoDe(chofer: string, dia: string): readonly PuntoGps[] {
  const llegado = obtenerListaUbicaciones().recorrido(chofer, dia)
  const local = caminoLocal(chofer, dia)
  if (local.length <= llegado.length) return llegado
  const ajuste = ajustesMonitoreo().ajusteDe(chofer)
  const queda = local.filter(({ ms }) => !seLimpio(ajuste, ms))
  return queda.length > llegado.length ? queda : llegado
}

/** Where a vehicle was on a day, and what that came to. */
export function recorridoUnidad(
  unidad: string,
  dia: string,
  consumo: number,
  { chofer: solo, puntosDe = chofer => caminoDe(chofer, dia) }: DeQuien = {},
): DiaUnidad {
  const turnos = turnosDe(unidad, dia).filter(({ chofer }) => !solo || chofer === solo)
  const tramos = turnos.map(({ chofer, desde, hasta }) =>
    puntosDe(chofer).filter(({ ms }) => ms >= desde && ms < hasta),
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

/** A driver's day with a vehicle. He knows his way without a network; the office knows what has arrived there. */
export function recorridoDeHoja(
  { chofer, dia }: HojaDia,
  { idUuid, consumo }: Unidad,
  propios: readonly PuntoGps[],
): DiaUnidad {
  const ajuste = ajustesMonitoreo().ajusteDe(chofer)
  // A device that follows nobody now still keeps what was cleared meanwhile.
  const quedan = propios.filter(({ ms }) => !seLimpio(ajuste, ms))
  const suyo = recorridoUnidad(idUuid, dia, consumo, { chofer, puntosDe: () => quedan })
  const llegado = recorridoUnidad(idUuid, dia, consumo, { chofer })
  return suyo.puntos.length > llegado.puntos.length ? suyo : llegado
}
