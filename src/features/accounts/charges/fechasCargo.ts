import { inicioDelDia, sumarDias } from '#data/database/tiempo'

/** How often the same is charged again. Days are local, without a time. */
export interface RitmoCargo {
  readonly frecuencia: 'MENSUAL' | 'SEMANAL'
  /** 1 to 31; in a shorter month its last day. */
  readonly diaMes: number
  /** 1 is Monday. */
  readonly diaSemana: number
}

/** That day of a month, or its last one. Months may run over the year. */
function fechaDiaAcotado(anio: number, mes: number, diaMes: number): Date {
  const ultimo = new Date(anio, mes + 1, 0).getDate()
  return new Date(anio, mes, Math.min(diaMes, ultimo))
}

/** The charge after the one of that day. */
export const siguienteCargo = ({ frecuencia, diaMes }: RitmoCargo, fecha: Date): Date =>
  frecuencia === 'SEMANAL'
    ? sumarDias(fecha, 7)
    : fechaDiaAcotado(fecha.getFullYear(), fecha.getMonth() + 1, diaMes)

/** The first charge on that day or after it. */
export function primerCargo(ritmo: RitmoCargo, desde: Date): Date {
  const base = inicioDelDia(desde)
  if (ritmo.frecuencia === 'SEMANAL') {
    const hoy = base.getDay() || 7
    return sumarDias(base, (ritmo.diaSemana - hoy + 7) % 7)
  }
  const deEsteMes = fechaDiaAcotado(base.getFullYear(), base.getMonth(), ritmo.diaMes)
  return deEsteMes < base ? siguienteCargo(ritmo, deEsteMes) : deEsteMes
}

/** All charges from one day to another, both counted; never more than `maximo`. */
export function cargosEntre(
  ritmo: RitmoCargo,
  desde: Date,
  hasta: Date,
  maximo = Number.POSITIVE_INFINITY,
): Date[] {
  const fechas: Date[] = []
  const fin = inicioDelDia(hasta)
  let fecha = primerCargo(ritmo, desde)
  while (fecha <= fin && fechas.length < maximo) {
    fechas.push(fecha)
    fecha = siguienteCargo(ritmo, fecha)
  }
  return fechas
}
