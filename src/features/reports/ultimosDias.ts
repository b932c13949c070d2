import type { DiasVendidos } from '#features/sales/LineasVendidas'
import { hoy } from '#ui/hoy'

/** So many days, today among them. */
export function ultimosDias(cuantos: number): DiasVendidos {
  const hasta = hoy()
  return { desde: new Date(hasta.getFullYear(), hasta.getMonth(), hasta.getDate() - cuantos + 1), hasta }
}
