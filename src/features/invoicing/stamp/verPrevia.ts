import { limpiarNombreArchivo } from '#business/document/textosDocumento'
import { escribirCfdi } from '#business/invoice/escribirCfdi'
import { leerCfdiXml } from '#business/invoice/leerCfdiXml'
import { abrirPdfEnVisor } from '#features/documents/puertas'
import { ejecutarConProgreso } from '#ui/dialogs/dialogos'
import type { ControladorFactura } from './ControladorFactura'

/** Shows the invoice as it would be stamped, so that the customer can agree to his data first. */
export async function verPrevia({ solicitud, venta }: ControladorFactura): Promise<void> {
  const bytes = await ejecutarConProgreso('Generando previa…', async () => {
    const { pdfFactura } = await import('../print/pdfFactura')
    return pdfFactura(leerCfdiXml(escribirCfdi(solicitud)), { venta })
  })
  await abrirPdfEnVisor(bytes, `previa_factura_${limpiarNombreArchivo(venta.folio, venta.idVenta)}.pdf`, {
    de: venta,
  })
}
