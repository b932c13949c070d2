import { tablasDeSync } from '#data/sync/tablas'

/** What stations may send rows of; transfers between branches only go up. */
export const tablas = new Set([...tablasDeSync, 'traspasos'])

/** Only who runs the business writes these. */
export const tablasDeEncargado = new Set(['sucursales', 'configuracion', 'ia_config'])
