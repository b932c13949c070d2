/*
 * Picks the name of a colour setting from the states of a document, going from the strongest state
 * to the weakest; the first that fits decides.
 */
import { esCredito, estaCancelada, esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import type { Ajustes } from '#data/settings/ajustes'

type ColorTarjeta = keyof Ajustes & `color${string}`

const es = (valor: string, texto: string) => texto.trim().toUpperCase() === valor

/** The setting that holds the colour of a document in the history. */
export function colorTarjeta(documento: ResumenVenta): ColorTarjeta {
  const { estadoFactura, estadoCobro, idVentaUnion = 0, folioUnion } = documento
  // Must come before the cancelled documents below, or a sale whose invoice was cancelled too
  // would get 'colorCancelada'.
  if (es('CANCELADA', estadoFactura)) return 'colorFacturaCancelada'
  if (estaCancelada(documento) || es('CANCELADO', estadoCobro))
    return idVentaUnion > 0 || folioUnion ? 'colorUnida' : 'colorCancelada'
  if (!esVenta(documento)) return 'colorCotizacion'
  if (es('TIMBRADA', estadoFactura)) return 'colorVentaFacturada'
  // A credit sale that is PAGADO gets the colour of a cash sale.
  return esCredito(documento) && !es('PAGADO', estadoCobro) ? 'colorVentaCredito' : 'colorVentaContado'
}
