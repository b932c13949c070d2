import { sumarDias } from '#data/database/tiempo'
import { hoy } from './hoy'

/** So many days, today among them. */
export function ultimosDias(cuantos: number): { desde: Date; hasta: Date } {
  const hasta = hoy()
  return { desde: sumarDias(hasta, 1 - cuantos), hasta }
}
