/**
 * Ties each reason why a list can't be read to a sentence for the user. The codes are the keys of
 * this table, so a new entry is at once a valid code, and no code can be without its message.
 */
const MENSAJES = {
  archivo_demasiado_grande: 'El archivo pesa más de 25 MB. Divide la lista en varios archivos.',
  xls_no_soportado:
    'Ese es un Excel antiguo (.xls). Ábrelo y guárdalo como "Libro de Excel (.xlsx)" o como CSV.',
  archivo_no_xlsx: 'No se pudo abrir el Excel. Guárdalo de nuevo como .xlsx.',
  xlsx_invalido: 'No se pudo abrir el Excel. Guárdalo de nuevo como .xlsx.',
  xlsx_demasiado_grande: 'El Excel es demasiado grande para importarlo.',
  archivo_binario: 'El archivo no es un Excel ni un CSV de texto.',
  demasiadas_filas: 'El archivo tiene más de 50,000 filas. Divide la lista en varios archivos.',
  extension_no_permitida: 'Usa un archivo .xlsx, .csv o .txt.',
} as const

export type CodigoIlegible = keyof typeof MENSAJES

/** Its message is for the user. */
export class ArchivoIlegible extends Error {
  constructor(readonly codigo: CodigoIlegible) {
    super(MENSAJES[codigo])
  }
}
