import { useEffect, useState } from 'react'
import { type DetalleVenta, folioCfdiTexto } from '#business/document/DocumentoVenta'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { formatearDinero } from '#ui/text/formato'
import { leerXmlLocal } from './xmlFactura'

/** What its invoice says, as far as this device has it. */
export function FacturaDeVenta({ venta }: { venta: DetalleVenta }) {
  const [cfdi, setCfdi] = useState<CfdiLeido>()
  useEffect(() => {
    let vigente = true
    const leer = async () => {
      const xml = await leerXmlLocal(venta)
      if (xml && vigente) setCfdi(leerCfdiXml(xml))
    }
    // The rest of the sale is read without it.
    leer().catch(() => {})
    return () => {
      vigente = false
    }
  }, [venta])
  if (!venta.uuidCfdi.trim()) return null
  const enParte = cfdi && Math.abs(cfdi.total - venta.total) > 0.009
  return (
    <div>
      <h3>Factura {folioCfdiTexto(venta)}</h3>
      <p>
        {[
          cfdi && `A nombre de ${cfdi.nombreReceptor} · ${cfdi.rfcReceptor}`,
          enParte && `Es por ${formatearDinero(cfdi.total)}, no por el total de la venta`,
          `Folio fiscal ${venta.uuidCfdi}`,
        ]
          .filter(Boolean)
          .join('\n')}
      </p>
    </div>
  )
}
