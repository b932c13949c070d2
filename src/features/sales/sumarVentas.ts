import { cuentaComoVendida, type ResumenVenta } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'

/** How many sales there were, and for how much. Quotes, cancelled sales and joined notes are none. */
export function sumarVentas(ventas: readonly ResumenVenta[]) {
  const cuentan = ventas.filter(cuentaComoVendida)
  return {
    documentos: cuentan.length,
    total: redondear2(cuentan.reduce((suma, { total }) => suma + total, 0)),
  }
}
