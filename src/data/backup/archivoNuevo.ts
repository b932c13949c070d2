/** The file that a restored shop is written to, until it takes the place of the former one. */
export const ARCHIVO_NUEVO = '_restauracion.db'
