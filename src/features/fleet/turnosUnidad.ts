import type { HojaDia } from './ListaHojasDia'

/** Somebody drove a vehicle from one moment until another. */
export interface TurnoUnidad {
  chofer: string
  desde: number
  hasta: number
}

/**
 * Who drove it, and when: whoever opened its sheet, until he opens another one or somebody else opens one for it. Without
 * any sheet it was with its driver all day. `hojas`: all of that day.
 */
export function turnosUnidad(unidad: string, hojas: readonly HojaDia[], asignado: string): TurnoUnidad[] {
  const orden = [...hojas].sort((a, b) => Number(a.abierta ?? 0) - Number(b.abierta ?? 0))
  const turnos = orden.flatMap((hoja, i) => {
    if (hoja.unidad !== unidad || !hoja.chofer) return []
    const fin = orden.slice(i + 1).find(otra => otra.unidad === unidad || otra.chofer === hoja.chofer)
    return {
      chofer: hoja.chofer,
      desde: Number(hoja.abierta ?? 0),
      hasta: fin ? Number(fin.abierta ?? 0) : Number.POSITIVE_INFINITY,
    }
  })
  if (turnos.length) return turnos
  // His day belongs to the vehicle whose sheet he did open.
  const enOtra = hojas.some(({ chofer }) => chofer === asignado)
  return asignado && !enOtra ? [{ chofer: asignado, desde: 0, hasta: Number.POSITIVE_INFINITY }] : []
}
