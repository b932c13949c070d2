import { seVeCosto } from '#business/article/visibilidad'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { type Devolucion, reporteDevolucion } from './Devolucion'

/** The voucher of a return, to be signed. */
export const imprimirDevolucion = (devolucion: Devolucion) =>
  generarPdfYAbrir(reporteDevolucion(devolucion, { conCostos: seVeCosto() }))
