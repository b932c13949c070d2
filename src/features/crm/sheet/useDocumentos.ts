import { useEffect } from 'react'
import { conAnteriores } from '#features/sales/conAnteriores'
import { type DocumentoHoja, documentosDe } from '../ListaDocumentosHoja'
import type { Hoja } from '../ListaHojas'

/** The sales and quotes of a sheet, as they stand now, however old. */
export function useDocumentos(hoja: Hoja): readonly DocumentoHoja[] {
  const documentos = documentosDe(hoja)
  const uuids = documentos.map(({ idUuid }) => idUuid).join()
  useEffect(() => {
    if (uuids) void conAnteriores(ventas => ventas.traer(uuids.split(',')))
  }, [uuids])
  return documentos
}
