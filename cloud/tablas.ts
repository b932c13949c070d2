import { TABLA_UBICACIONES, tablasDeSync } from '#data/sync/tablas'

/** What stations may send rows of. */
export const tablas: ReadonlySet<string> = new Set([...tablasDeSync, TABLA_UBICACIONES])

/** Only who runs the business writes these; of "configuracion" its settings, see `esAjuste`. */
export const tablasDeEncargado = new Set(['sucursales', 'configuracion'])

/** Records without a table of their own are entries of "configuracion" whose key names them by their id. */
export const esAjuste = (id: string, clave: unknown) => !String(clave ?? '').endsWith(`.${id}`)
