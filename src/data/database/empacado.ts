/** Texts that are kept for long may be packed, see `data/sync/empacarCola.ts`. So SQL reads them as any others. */

/** A column of texts, whether packed or not. */
export const textoSql = (columna: string) =>
  `iif(typeof(${columna}) = 'blob', desempacar(${columna}), ${columna})`

/** All columns of `outbox` or `lan_operaciones`: of two with one name the last one counts. */
export const CON_CARGA = `*, ${textoSql('payloadJson')} payloadJson`

/** The JSON in such a column; an empty object where it is none. */
export const cargaSql = (columna: string) =>
  `CASE WHEN typeof(${columna}) = 'blob' THEN desempacar(${columna}) WHEN json_valid(${columna}) THEN ${columna} ELSE '{}' END`
