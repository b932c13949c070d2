import { limpiarNombreArchivo } from '#business/document/textosDocumento'
import { escribirCfdi } from '#business/invoice/escribirCfdi'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { abrirPdfEnVisor, generar } from '#features/documents/puertas'
import type { ControladorFactura } from './ControladorFactura'

/** Shows the invoice as it would be stamped, so that the customer can agree to his data first. False where nobody waited for it. */
export async function verPrevia({ solicitud, venta }: ControladorFactura): Promise<boolean> {
  const bytes = await generar('Generando previa…', async () => {
    const { pdfFactura } = await import('../print/pdfFactura')
    return pdfFactura(leerCfdiXml(escribirCfdi(solicitud)), { venta })
  })
  if (!bytes) return false
  await abrirPdfEnVisor(bytes, `previa_factura_${limpiarNombreArchivo(venta.folio, venta.idVenta)}.pdf`, {
    de: venta,
  })
  return true
}
