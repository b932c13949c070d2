import { seVeCosto } from '#business/article/visibilidad'
import { generarPdfYAbrir } from '#features/documents/puertas'
import { buscar } from '#registry'
import { type Devolucion, reporteDevolucion } from './Devolucion'

/** The voucher of a return, to be signed. */
export const imprimirDevolucion = (devolucion: Devolucion) =>
  generarPdfYAbrir(
    reporteDevolucion(devolucion, {
      proveedor: buscar('ListaProveedores').porUuid(devolucion.idProveedor)?.nombre ?? '',
      conCostos: seVeCosto(),
    }),
  )
