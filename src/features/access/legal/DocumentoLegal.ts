/*
 * Asks the login server for the legal documents in force and for the text of one of them, and
 * turns loosely typed answers into documents with three string fields. The reader of lists is
 * exported by itself, so that answers from other requests go through the same checks.
 */
import { leerObjeto } from '#data/database/valores'
import { pedirLogin } from '#data/session/ClienteLogin'
import { ErrorLogin } from '#platform/ErrorLogin'

export interface DocumentoLegal {
  readonly id: string
  readonly tipo: string
  readonly version: string
}

const titulos: Record<string, string> = {
  aviso_privacidad: 'Aviso de privacidad',
  terminos: 'Términos y condiciones',
  anexo_app: 'Condiciones de la app',
  contrato_encargo: 'Contrato de encargo de datos',
}

export const tituloDocumento = ({ tipo }: DocumentoLegal) => titulos[tipo] ?? tipo

/**
 * A missing or null list counts as empty, but any other non-array throws. Entries that aren't
 * objects are dropped, and a field that is absent becomes an empty string.
 */
export function leerDocumentosLegales({ documentos }: Record<string, unknown>): DocumentoLegal[] {
  const lista = documentos ?? []
  if (!Array.isArray(lista)) throw new Error('La lista de documentos no se puede leer')
  return lista
    .filter(d => d && typeof d === 'object')
    .map(leerObjeto)
    .map(d => ({ id: String(d.id ?? ''), tipo: String(d.tipo ?? ''), version: String(d.version ?? '') }))
}

/** What must be accepted to open an account. */
export async function documentosLegalesVigentes(): Promise<DocumentoLegal[]> {
  try {
    return leerDocumentosLegales(
      await pedirLogin('GET', '/v1/legal/vigentes', { consulta: { app: 'tiendora' } }),
    )
  } catch (error) {
    // Only login errors are reworded, and they keep their code for whoever tells them apart by it.
    if (!(error instanceof ErrorLogin)) throw error
    throw new ErrorLogin(
      error.codigo,
      'No se pudieron cargar los documentos legales. Inténtalo en unos minutos.',
    )
  }
}

export const textoDocumentoLegal = async ({ id }: DocumentoLegal): Promise<string> =>
  String((await pedirLogin('GET', `/v1/legal/documentos/${encodeURIComponent(id)}`)).texto ?? '')
