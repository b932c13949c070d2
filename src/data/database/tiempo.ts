const dos = (n: number) => String(n).padStart(2, '0')

/** Local date-time without a zone, as the tables of this device keep it. */
export const isoLocal = (fecha = new Date()): string =>
  `${String(fecha.getFullYear()).padStart(4, '0')}-${dos(fecha.getMonth() + 1)}-${dos(fecha.getDate())}T` +
  `${dos(fecha.getHours())}:${dos(fecha.getMinutes())}:${dos(fecha.getSeconds())}.${String(fecha.getMilliseconds()).padStart(3, '0')}`

/** With "Z", as cloud rows carry it. */
export const isoUtc = (fecha = new Date()): string => fecha.toISOString()

/** So many days later or earlier, at midnight: where the clocks change a day has 23 or 25 hours. */
export const sumarDias = (dia: Date, dias: number): Date =>
  new Date(dia.getFullYear(), dia.getMonth(), dia.getDate() + dias)

export const inicioDelDia = (momento: Date): Date => sumarDias(momento, 0)

/** The Monday of its week. */
export const lunesDe = (dia: Date): Date => sumarDias(dia, -((dia.getDay() + 6) % 7))
