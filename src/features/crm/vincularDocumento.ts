/*
 * Links a sale or a quotation to a sheet, unless the sheet already has it. A quotation is shared
 * first, then the link is stored, and then the document is handed to anotarCliente for the sheet.
 * The answer is true for a new link and false for one that was there.
 */
import { esVenta, type ResumenVenta } from '#business/document/DocumentoVenta'
import { compartirCotizacion } from '#features/sales/changes/puertas'
import { documentosDe, obtenerDocumentosHoja } from './ListaDocumentosHoja'
import { anotarCliente, type Hoja } from './ListaHojas'

export async function vincularDocumento(
  hoja: Pick<Hoja, 'idUuid' | 'venta'>,
  documento: ResumenVenta,
  materiales = '',
): Promise<boolean> {
  const vinculos = obtenerDocumentosHoja()
  // The search for a duplicate reads what the list holds, so it has to wait for the loading.
  await vinculos.carga
  if (documentosDe(hoja).some(({ idUuid }) => idUuid === documento.idUuid)) return false
  // Whoever opens the sheet elsewhere finds it there.
  if (!esVenta(documento)) await compartirCotizacion(documento.idUuid)
  const tipo = esVenta(documento) ? 'VENTA' : 'COTIZACION'
  await vinculos.guardar(
    vinculos.nuevo({
      hoja: hoja.idUuid,
      documento: documento.idUuid,
      folio: documento.folio,
      tipo,
      materiales,
    }),
  )
  await anotarCliente(hoja.idUuid, documento)
  return true
}
