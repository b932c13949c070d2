import { fechaIso } from '#ui/text/formato'

/** "ventas_20260101_20260131": papers of two days, or of two months, lie side by side. Without days it is today's. */
export const archivoDeDias = (nombre: string, dias: readonly Date[] = [new Date()]): string =>
  [nombre, ...dias.map(dia => fechaIso(dia).replaceAll('-', ''))].join('_')
