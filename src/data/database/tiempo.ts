const dos = (n: number) => String(n).padStart(2, '0')

/** Local date-time without a zone, as the tables of this device keep it. */
export const isoLocal = (fecha = new Date()): string =>
  `${String(fecha.getFullYear()).padStart(4, '0')}-${dos(fecha.getMonth() + 1)}-${dos(fecha.getDate())}T` +
  `${dos(fecha.getHours())}:${dos(fecha.getMinutes())}:${dos(fecha.getSeconds())}.${String(fecha.getMilliseconds()).padStart(3, '0')}`

/** With "Z", as cloud rows carry it. */
export const isoUtc = (fecha = new Date()): string => fecha.toISOString()
