/** The days of the week, as everybody here counts them: from Monday. */
export const DIAS_SEMANA = ['Lunes', 'Martes', 'Miércoles', 'Jueves', 'Viernes', 'Sábado', 'Domingo'] as const

/** "Lun", "Mar" … */
export const DIAS_CORTOS: readonly string[] = DIAS_SEMANA.map(dia => dia.slice(0, 3))
