import type { Permiso } from '#business/consent/pedirPermiso'
import type { CambioDocumento } from '#business/document/CambioDocumento'
import type { ResumenVenta } from '#business/document/DocumentoVenta'

/** The record of a sale, and what is changed now: what, when, and who agreed. */
export const conCambio = (
  { cambios = [] }: ResumenVenta,
  que: string,
  { fecha, constancia }: Permiso,
): readonly CambioDocumento[] => [...cambios, { fecha, que, constancia }]
