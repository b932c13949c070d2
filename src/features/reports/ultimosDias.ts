import { sumarDias } from '#data/database/tiempo'
import type { DiasVendidos } from '#features/sales/LineasVendidas'
import { hoy } from '#ui/hoy'

/** So many days, today among them. */
export function ultimosDias(cuantos: number): DiasVendidos {
  const hasta = hoy()
  return { desde: sumarDias(hasta, 1 - cuantos), hasta }
}
