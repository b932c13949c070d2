/*
 * Shows a sale's invoice: its folio, receiver and fiscal folio, and a note where it doesn't cover
 * the whole sale.
 */
import { type DetalleVenta, folioCfdiTexto } from '#business/document/DocumentoVenta'
import { notaCoberturaFactura } from '#business/document/textosDocumento'
import { formatearDinero } from '#ui/text/formato'
import { useCfdi } from './useCfdi'

/** What its invoice says, as far as this device has it. */
export function FacturaDeVenta({ venta }: { venta: DetalleVenta }) {
  // Stays above the early return: hooks must run in the same order on every render.
  const cfdi = useCfdi(venta)
  if (!venta.uuidCfdi.trim()) return null
  // The margin lets rounding noise pass, but a whole cent counts: 100.00 against 100.01 is
  // partial.
  const enParte = cfdi && Math.abs(cfdi.total - venta.total) > 0.009
  return (
    <div>
      <h3>Factura {folioCfdiTexto(venta)}</h3>
      <p>
        {[
          cfdi && `A nombre de ${cfdi.nombreReceptor} · ${cfdi.rfcReceptor}`,
          notaCoberturaFactura(venta) ||
            (enParte && `Es por ${formatearDinero(cfdi.total)}, no por el total de la venta`),
          `Folio fiscal ${venta.uuidCfdi}`,
        ]
          .filter(Boolean)
          .join('\n')}
      </p>
    </div>
  )
}
