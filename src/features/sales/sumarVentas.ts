import { cuentaComoVendida, type ResumenVenta } from '#business/document/DocumentoVenta'
import { redondear2 } from '#data/database/valores'

/** What it sold itself. */
const vendidoEn = ({ total, yaVendido = [] }: ResumenVenta) =>
  yaVendido.reduce((suma, { pagado }) => suma - pagado, total)

/** How many sales there were, and for how much. Quotes, cancelled sales and joined notes are none. */
export function sumarVentas(ventas: readonly ResumenVenta[]) {
  const cuentan = ventas.filter(cuentaComoVendida)
  return {
    documentos: cuentan.length,
    total: redondear2(cuentan.reduce((suma, venta) => suma + vendidoEn(venta), 0)),
  }
}
