import { unirPdfs } from '#business/paper/lector'
import { pdfDeDocumento } from '#features/documents/puertas'
import { buscar } from '#registry'
import { documentosDe, sigueEnPie, traerDocumentos } from '../ListaDocumentosHoja'
import { type Hoja, obtenerListaHojas } from '../ListaHojas'
import { generarPdfHoja } from './pdfHoja'

interface ReporteHoja {
  readonly bytes: Uint8Array
  /** Some of its sales or quotes aren't on this device, or can't be drawn. */
  readonly incompleto: boolean
}

/** The report of one sheet, and after it the sales and quotes that belong to it. */
export async function reporteHoja(vista: Hoja): Promise<ReporteHoja> {
  const [hoja = vista] = await obtenerListaHojas().completar([vista])
  await traerDocumentos(hoja)
  const anexos = []
  const vigentes = documentosDe(hoja).filter(sigueEnPie)
  for (const { idUuid } of vigentes) {
    const venta = await buscar('ServicioVentas').cargarVentaLocal(idUuid)
    const anexo = venta && (await pdfDeDocumento(venta).catch(() => undefined))
    if (anexo) anexos.push(anexo)
  }
  return {
    bytes: await unirPdfs([await generarPdfHoja(hoja), ...anexos]),
    incompleto: anexos.length < vigentes.length,
  }
}
