import { obtenerListaAsignaciones } from './ListaAsignaciones'
import { type HojaDia, obtenerListaHojasDia } from './ListaHojasDia'

/** Somebody drove a vehicle from one moment until another. */
interface TurnoUnidad {
  chofer: string
  desde: number
  hasta: number
}

/** From then on he has it. */
interface Toma {
  unidad: string
  chofer: string
  ms: number
}

/**
 * Who drove it, and when: whoever opened its sheet, until he opens another one or somebody else opens one for it; who is
 * given it back goes on with his sheet. Without any sheet it was with its driver all day.
 * `hojas`, `entregas`: all of that day.
 */
export function turnosUnidad(
  unidad: string,
  hojas: readonly HojaDia[],
  asignado: string,
  entregas: readonly Toma[] = [],
): TurnoUnidad[] {
  const aperturas = hojas.map(hoja => ({ ...hoja, ms: Number(hoja.abierta ?? 0) }))
  const regresos = entregas.filter(({ unidad, chofer, ms }) =>
    aperturas.some(hoja => hoja.unidad === unidad && hoja.chofer === chofer && hoja.ms < ms),
  )
  const tomas: Toma[] = []
  for (const toma of [...aperturas, ...regresos].sort((a, b) => a.ms - b.ms)) {
    const anterior = tomas.findLast(otra => otra.unidad === toma.unidad || otra.chofer === toma.chofer)
    // He has it still.
    if (anterior?.unidad === toma.unidad && anterior.chofer === toma.chofer) continue
    tomas.push(toma)
  }
  const turnos = tomas.flatMap(({ unidad: suya, chofer, ms: desde }, i) => {
    if (suya !== unidad || !chofer) return []
    const fin = tomas.slice(i + 1).find(otra => otra.unidad === unidad || otra.chofer === chofer)
    return { chofer, desde, hasta: fin?.ms ?? Number.POSITIVE_INFINITY }
  })
  if (turnos.length) return turnos
  // His day belongs to the vehicle whose sheet he did open.
  const enOtra = hojas.some(({ chofer }) => chofer === asignado)
  return asignado && !enOtra ? [{ chofer: asignado, desde: 0, hasta: Number.POSITIVE_INFINITY }] : []
}

export function turnosDe(unidad: string, dia: string): TurnoUnidad[] {
  const asignaciones = obtenerListaAsignaciones()
  return turnosUnidad(
    unidad,
    obtenerListaHojasDia().delDia(dia),
    asignaciones.choferDe(unidad, dia),
    asignaciones.entregasDe(dia),
  )
}
