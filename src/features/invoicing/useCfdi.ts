import { useEffect, useState } from 'react'
import type { ResumenVenta } from '#business/document/DocumentoVenta'
import type { CfdiLeido } from '#business/invoice/CfdiLeido'

/** The invoice of a sale, as far as this device has it. */
export function useCfdi(venta: ResumenVenta): CfdiLeido | undefined {
  const [cfdi, setCfdi] = useState<CfdiLeido>()
  const { idUuid, uuidCfdi } = venta
  useEffect(() => {
    let vigente = true
    const leer = async () => {
      const [{ leerXmlLocal }, { leerCfdiXml }] = await Promise.all([
        import('./xmlFactura'),
        import('#business/invoice/leerCfdiXml'),
      ])
      const xml = await leerXmlLocal({ idUuid })
      if (vigente) setCfdi(xml ? leerCfdiXml(xml) : undefined)
    }
    // Whoever shows it can do without it.
    if (uuidCfdi) leer().catch(() => {})
    return () => {
      vigente = false
    }
  }, [idUuid, uuidCfdi])
  return cfdi
}
